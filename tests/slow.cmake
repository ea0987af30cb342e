# The longest tests start first, so that no test runs on alone at the end.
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
