-- joins: Joins each column that refers to another table, but no table with itself
SELECT tables.name || '.' || keys."from" || '=' || keys."table" || '.' || coalesce(keys."to",
    (SELECT name FROM pragma_table_info(keys."table") WHERE pk = keys.seq + 1)) AS join_text
FROM sqlite_master AS tables JOIN pragma_foreign_key_list(tables.name) AS keys
WHERE tables.type = 'table' AND tables.name <> keys."table"
