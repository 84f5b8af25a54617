-- What super admins tell the assistant: versions of its prompt, each for a share of the members, and suggestions of the
-- model that wait for a decision.

create table public.ai_prompt_versions (
  id uuid primary key default gen_random_uuid(),
  name text not null default 'default' check (length(name) <= 100),
  prompt text not null check (btrim(prompt) <> '' and length(prompt) <= 20000),
  rollout_percent int not null default 100 check (rollout_percent between 0 and 100),
  is_active boolean not null default true,
  created_by uuid default auth.uid() references public.users (id) on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
create index ai_prompt_versions_created_by_idx on public.ai_prompt_versions (created_by);
create index ai_prompt_versions_active_idx on public.ai_prompt_versions (created_at desc) where is_active;

create table public.ai_prompt_suggestions (
  id uuid primary key default gen_random_uuid(),
  suggested_prompt text not null check (length(suggested_prompt) <= 20000),
  rationale text check (length(rationale) <= 5000),
  -- What it was made from: the numbers of good and bad ratings.
  stats jsonb check (length(stats::text) <= 5000),
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  created_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now(),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz
);
create index ai_prompt_suggestions_created_by_idx on public.ai_prompt_suggestions (created_by);
create index ai_prompt_suggestions_reviewed_by_idx on public.ai_prompt_suggestions (reviewed_by);
create index ai_prompt_suggestions_status_idx on public.ai_prompt_suggestions (status, created_at desc);

alter table public.ai_prompt_versions enable row level security;
alter table public.ai_prompt_suggestions enable row level security;
revoke all on public.ai_prompt_versions, public.ai_prompt_suggestions from public, anon, authenticated;
grant select on public.ai_prompt_versions, public.ai_prompt_suggestions to authenticated;
grant insert (name, prompt, rollout_percent, is_active, created_by) on public.ai_prompt_versions to authenticated;
grant select, insert, update, delete on public.ai_prompt_versions, public.ai_prompt_suggestions to service_role;
create policy "super admins read prompts" on public.ai_prompt_versions for select to authenticated
  using ((select private.is_super_admin()));
create policy "super admins add prompts" on public.ai_prompt_versions for insert to authenticated
  with check ((select private.is_super_admin()) and created_by = (select auth.uid()));
create policy "super admins read suggestions" on public.ai_prompt_suggestions for select to authenticated
  using ((select private.is_super_admin()));

-- Approved, a suggestion becomes the newest version for the given share of members. Decisions are final.
create function public.review_prompt_suggestion(suggestion uuid, approve boolean, rollout int default 100) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.ai_prompt_suggestions;
begin
  if not private.is_super_admin() then
    perform private.refuse('Only Super Admins can change settings');
  end if;
  select * into one from public.ai_prompt_suggestions where id = suggestion for update;
  if one.status is distinct from 'pending' then
    raise exception 'This suggestion has already been decided.' using errcode = '22023';
  end if;
  if approve then
    insert into public.ai_prompt_versions (prompt, rollout_percent) values (btrim(one.suggested_prompt, E' \n\r\t'), rollout);
  end if;
  update public.ai_prompt_suggestions
  set status = case when approve then 'approved' else 'rejected' end, reviewed_at = now(), reviewed_by = (select auth.uid())
  where id = suggestion;
end $$;

-- The newest version whose share includes the member, or an empty text. Who is in it follows from the two ids, so each member keeps theirs.
create function public.get_assistant_prompt(member uuid) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce((
    select prompt from public.ai_prompt_versions
    where is_active and ('x' || left(md5(id::text || member::text), 7))::bit(28)::int % 100 < rollout_percent
    order by created_at desc limit 1
  ), '')
$$;

-- What a suggestion is made from. Nothing in it was written by a member.
create function public.get_prompt_record() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'prompt', (select prompt from public.ai_prompt_versions where is_active order by created_at desc limit 1),
    'good', count(*) filter (where rating = 1),
    'bad', count(*) filter (where rating = -1))
  from public.ai_message_feedback
$$;

revoke all on function public.review_prompt_suggestion, public.get_assistant_prompt, public.get_prompt_record
  from public, anon, authenticated;
grant execute on function public.review_prompt_suggestion to authenticated, service_role;
grant execute on function public.get_assistant_prompt, public.get_prompt_record to service_role;
