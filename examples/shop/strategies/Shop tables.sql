-- tables: The tables that have a key of their own
SELECT tables.name AS table_name, columns.name AS column_name, columns.type AS column_type,
       CASE WHEN columns.pk > 0 THEN 'primary' WHEN keys."from" IS NOT NULL THEN 'foreign' END AS column_key
FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS columns
     LEFT JOIN pragma_foreign_key_list(tables.name) AS keys ON keys."from" = columns.name
WHERE tables.type = 'table' AND EXISTS (SELECT 1 FROM pragma_table_info(tables.name) WHERE pk = 1)
ORDER BY tables.name, columns.cid
