-- joins: Joins listing_id to listings.id, where the database declares no keys
WITH columns AS (
    SELECT tables.name AS table_name, info.name AS column_name,
           lower(substr(info.name, 1, length(info.name) - 3)) AS meaning
    FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS info
    WHERE tables.type = 'table')
SELECT here.table_name || '.' || here.column_name || '=' || there.table_name || '.' || there.column_name AS join_text
FROM columns AS here JOIN columns AS there
     ON lower(there.table_name) IN (here.meaning, here.meaning || 's', here.meaning || 'es',
                                    substr(here.meaning, 1, length(here.meaning) - 1) || 'ies')
WHERE lower(substr(here.column_name, -3)) = '_id' AND lower(there.column_name) = 'id'
