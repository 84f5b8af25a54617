-- Reports of content, and the words and texts that staff keep for warnings in chats.

/* Reports -------------------------------------------------------------------------------------------------- */

create table public.reported_content (
  id uuid primary key default gen_random_uuid(),
  reporter_id uuid not null references public.users (id) on delete cascade,
  reported_user_id uuid references public.users (id) on delete set null,
  content_type text check (content_type in ('post', 'reel', 'comment', 'message', 'profile')),
  -- Of four tables, and empty for a profile.
  content_id uuid,
  reason text check (length(reason) <= 500),
  description text check (length(description) <= 5000),
  status text not null default 'pending' check (status in ('pending', 'reviewing', 'resolved', 'dismissed')),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  action_taken text,
  created_at timestamptz not null default now()
);
create index reported_content_created_at_idx on public.reported_content (created_at desc);
create index reported_content_status_idx on public.reported_content (status, created_at desc);
create index reported_content_reporter_id_idx on public.reported_content (reporter_id);
create index reported_content_reported_user_id_idx on public.reported_content (reported_user_id);
create index reported_content_reviewed_by_idx on public.reported_content (reviewed_by);

alter table public.reported_content enable row level security;
revoke all on public.reported_content from anon, authenticated;
grant select on public.reported_content to authenticated;
grant insert (reporter_id, reported_user_id, content_type, content_id, reason, description, status)
  on public.reported_content to authenticated;
grant update (status, reviewed_by, reviewed_at, action_taken) on public.reported_content to authenticated;
create policy "reporters read their own reports, staff all" on public.reported_content for select to authenticated
  using (reporter_id = (select auth.uid()) or (select private.is_staff()));
create policy "members report in their own name" on public.reported_content for insert to authenticated
  with check (reporter_id = (select auth.uid()) and status = 'pending');
create policy "staff review reports of others" on public.reported_content for update to authenticated
  using ((select private.is_staff()) and reported_user_id is distinct from (select auth.uid()));

create function private.sign_review() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    new.reviewed_by := (select auth.uid());
    new.reviewed_at := now();
  end if;
  return new;
end $$;

create trigger sign_review before update on public.reported_content
  for each row execute function private.sign_review();
create trigger sign_review before update on public.ban_appeals
  for each row execute function private.sign_review();

/* Warnings in chats ---------------------------------------------------------------------------------------- */

create type public.severity as enum ('low', 'medium', 'high');

create table public.trigger_words (
  id uuid primary key default gen_random_uuid(),
  word_phrase text not null unique check (word_phrase = lower(btrim(word_phrase)) and word_phrase <> ''),
  severity public.severity not null,
  category text not null default 'general'
    check (category in ('romantic', 'intimate', 'suspicious', 'meetup', 'secret', 'general')),
  active boolean not null default true,
  created_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index trigger_words_created_by_idx on public.trigger_words (created_by);
alter table public.trigger_words enable row level security;
revoke all on public.trigger_words from anon, authenticated;
grant select, insert, update, delete on public.trigger_words to authenticated;
create policy "staff read trigger words" on public.trigger_words for select to authenticated
  using ((select private.is_staff()));
create policy "staff add trigger words" on public.trigger_words for insert to authenticated
  with check ((select private.is_staff()) and created_by = (select auth.uid()));
create policy "staff change trigger words" on public.trigger_words for update to authenticated
  using ((select private.is_staff()));
create policy "staff delete trigger words" on public.trigger_words for delete to authenticated
  using ((select private.is_staff()));
create trigger touch before update on public.trigger_words
  for each row execute function private.touch_updated_at();

-- One a severity. `{trigger_words}` and `{severity}` are filled in where a warning is shown.
create table public.warning_templates (
  id uuid primary key default gen_random_uuid(),
  severity public.severity not null unique,
  title_template text not null,
  message_template text not null,
  in_chat_warning_template text,
  description text,
  active boolean not null default true,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter table public.warning_templates enable row level security;
revoke all on public.warning_templates from anon, authenticated;
grant select on public.warning_templates to authenticated;
grant update (title_template, message_template, in_chat_warning_template, description, active)
  on public.warning_templates to authenticated;
create policy "members read active templates, staff all" on public.warning_templates for select to authenticated
  using (active or (select private.is_staff()));
create policy "staff change templates" on public.warning_templates for update to authenticated
  using ((select private.is_staff()));
create trigger touch before update on public.warning_templates
  for each row execute function private.touch_updated_at();

create table public.infidelity_reports (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade,
  partner_user_id uuid not null references public.users (id) on delete cascade,
  report_type text not null,
  warning_count int not null default 0,
  first_warning_at timestamptz,
  last_warning_at timestamptz,
  summary text,
  evidence jsonb,
  status text not null default 'pending',
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  created_at timestamptz not null default now()
);
create index infidelity_reports_relationship_id_idx on public.infidelity_reports (relationship_id);
create index infidelity_reports_user_id_idx on public.infidelity_reports (user_id);
create index infidelity_reports_partner_user_id_idx on public.infidelity_reports (partner_user_id);
create index infidelity_reports_reviewed_by_idx on public.infidelity_reports (reviewed_by);
alter table public.infidelity_reports enable row level security;
revoke all on public.infidelity_reports from anon, authenticated;
grant select on public.infidelity_reports to authenticated;
create policy "both partners read reports about them" on public.infidelity_reports for select to authenticated
  using ((select auth.uid()) in (user_id, partner_user_id));

/* What every installation starts with ---------------------------------------------------------------------- */

insert into public.trigger_words (word_phrase, severity, category) values
  ('i love you', 'high', 'romantic'),
  ('i''m in love with you', 'high', 'romantic'),
  ('i miss you', 'medium', 'romantic'),
  ('thinking about you', 'low', 'romantic'),
  ('kiss you', 'high', 'intimate'),
  ('sleep with you', 'high', 'intimate'),
  ('send me a picture', 'medium', 'intimate'),
  ('delete this message', 'high', 'suspicious'),
  ('delete our chat', 'high', 'suspicious'),
  ('leave your partner', 'high', 'suspicious'),
  ('meet me tonight', 'medium', 'meetup'),
  ('hotel room', 'high', 'meetup'),
  ('come to my place', 'medium', 'meetup'),
  ('don''t tell anyone', 'medium', 'secret'),
  ('our little secret', 'high', 'secret'),
  ('nobody has to know', 'high', 'secret');

insert into public.warning_templates
  (severity, title_template, message_template, in_chat_warning_template, description) values
  ('low', 'A gentle reminder',
    'A message in one of your conversations contains words that can strain a relationship: {trigger_words}.',
    'Some words here can be misunderstood: {trigger_words}.',
    'For words that are often harmless.'),
  ('medium', 'Please take care',
    'A message in one of your conversations may cross a line in a committed relationship: {trigger_words}.',
    'This message may cross a line in a committed relationship: {trigger_words}.',
    'For words that often point to more than friendship.'),
  ('high', 'Serious warning',
    'A message in one of your conversations suggests unfaithfulness: {trigger_words}.',
    'This message suggests unfaithfulness. Words found: {trigger_words}.',
    'For words that leave little doubt.');
