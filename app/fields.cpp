// The app-wide fields.
