"""Books that are rows of a table, in several languages. Each has a file of its own beside this folder."""
