# The longest begin first, so that none of them is the last to end.
set_tests_properties(
  Downloads.LeaveOnlyWholeBooksWhateverTheDiskDoes
  TheReaderWithstands.ALongAfternoon
  PhotoSlots.APhotoIsThereTheNextDayOrTheChildKnows
  BookDetails.DeleteABookWholeWhateverTheDiskDoes
  Start.LosesNothingWhereverItIsCutOff
  Exchange.CanBeRepeatedWhereverTheAppWasKilled
  Exchange.LosesNothingOnADayFullOfFaults
  Attack.WithSilentConnectionsKeepsNobodyOut
  PROPERTIES COST 100)
