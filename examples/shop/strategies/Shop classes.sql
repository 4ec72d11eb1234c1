-- objects: Classes for buyers and sellers, with names that people use
SELECT 'Trade.Customers' AS class_name, 'Who buys' AS class_description, 'customer' AS table_name,
       'Customer' AS object_name, 'customer.customer_name' AS select_text, '' AS where_text,
       'dimension' AS object_kind, '' AS object_type, 'The name on the invoice' AS description
UNION ALL SELECT 'Trade.Customers', '', 'customer', 'City', 'customer.city', '', 'detail', '', ''
UNION ALL SELECT 'Trade.Customers', '', 'customer', 'New customers', '', 'customer.customer_since>=''2021-01-01''',
                 'condition', '', 'Customers since 2021'
UNION ALL SELECT 'Trade.Goods', 'What is sold', 'product', 'Category', 'product.category', '', 'dimension', '', ''
UNION ALL SELECT 'Trade.Goods', '', 'product', 'Average price', 'avg(product.unit_price)', '', 'measure',
                 'decimal', ''
