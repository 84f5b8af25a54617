-- Members may filter by regular expressions, and a costly one keeps a connection and a processor busy until it ends.
-- Nothing that the app asks for takes a second.
alter role authenticated set statement_timeout = '3s';
notify pgrst, 'reload config';
