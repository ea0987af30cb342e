"""Books that exist in several languages and are built from tables. Each book also has a file next to this
folder."""
