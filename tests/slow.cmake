# The longest begin first, so that none of them is the last to end.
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
