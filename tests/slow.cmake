# The longest tests. Because of their high COST, ctest starts them first. If a long test started last, it
# would still be running when all others have finished.
set_tests_properties(
  Downloads.LeaveNoIncompleteBookOnDiskErrors
  TheReaderWithstands.LongUse
  PhotoSlots.APhotoIsSavedOrTheChildIsTold
  BookDetails.DeleteABookButNotTheChildsDataOnDiskErrors
  Start.LosesNothingWhereverItIsCutOff
  Exchange.CanBeRepeatedWhereverTheAppWasKilled
  Exchange.LosesNothingOnADayFullOfFaults
  Attack.WithSilentConnectionsKeepsNobodyOut
  PROPERTIES COST 100)
