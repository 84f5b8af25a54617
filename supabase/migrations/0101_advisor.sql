-- Answers to what the hosted service's database advisor asks about, so that whoever reads its findings finds them.

comment on view public.accounts is
  'security_definer_view: its condition shows members their own row, and staff all.';

comment on table public.account_mails is
  'rls_enabled_no_policy: only the web server writes and reads it, through procedures.';
comment on table public.verification_codes is
  'rls_enabled_no_policy: only procedures compare codes.';
comment on table public.face_embeddings is
  'rls_enabled_no_policy: nobody but the server functions may read the description of a face.';

-- A function with a path of its own is never merged into the query that calls it, and search would call these for
-- every member.
comment on function private.plain_name is
  'function_search_path_mutable: merged into queries; calls built-in functions only.';
comment on function private.may_see is
  'function_search_path_mutable: merged into queries; calls built-in functions only.';
comment on function private.findable_faces is
  'function_search_path_mutable: merged into queries; has the rights of its caller and names every schema.';
