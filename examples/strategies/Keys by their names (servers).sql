-- joins: Joins listing_id to listings.id in PostgreSQL and MariaDB
SELECT concat(here.table_name, '.', here.column_name, '=', there.table_name, '.', there.column_name) AS join_text
FROM information_schema.columns AS here JOIN information_schema.columns AS there
     ON there.table_schema = here.table_schema
     AND lower(concat(there.table_name, '/')) IN (
         replace(lower(concat(here.column_name, '/')), '_id/', '/'),
         replace(lower(concat(here.column_name, '/')), '_id/', 's/'),
         replace(lower(concat(here.column_name, '/')), '_id/', 'es/'),
         replace(lower(concat(here.column_name, '/')), 'y_id/', 'ies/'))
WHERE lower(right(here.column_name, 3)) = '_id' AND lower(there.column_name) = 'id'
      AND here.table_schema NOT IN ('information_schema', 'pg_catalog', 'mysql', 'sys', 'performance_schema')
