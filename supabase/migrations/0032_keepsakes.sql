-- What a couple keeps: certificates and dates to remember. Each partner's belong to that partner's own row.

create table public.couple_certificates (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  certificate_url text not null check (length(certificate_url) <= 2000),
  verification_selfie_url text check (length(verification_selfie_url) <= 2000),
  issued_at timestamptz not null default now()
);
-- A couple may take another photo: the newest certificate is the one that counts.
create index couple_certificates_relationship_id_idx on public.couple_certificates (relationship_id, issued_at desc);

alter table public.couple_certificates enable row level security;
revoke all on public.couple_certificates from anon, authenticated;
grant select, insert on public.couple_certificates to authenticated;
create policy "partners read their certificates" on public.couple_certificates for select to authenticated
  using (relationship_id in (select id from public.relationships
    where user_id = (select auth.uid()) or partner_user_id = (select auth.uid())));
create policy "partners certify their verified relationship" on public.couple_certificates for insert to authenticated
  with check (relationship_id in (select id from public.relationships
    where status = 'verified' and (user_id = (select auth.uid()) or partner_user_id = (select auth.uid()))));

create table public.anniversaries (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  anniversary_date date not null,
  reminder_sent boolean not null default false
);
create index anniversaries_relationship_id_idx on public.anniversaries (relationship_id, anniversary_date);
create index anniversaries_due_idx on public.anniversaries (anniversary_date) where not reminder_sent;

alter table public.anniversaries enable row level security;
revoke all on public.anniversaries from anon, authenticated;
grant select, insert, delete on public.anniversaries to authenticated;
create policy "members read dates of their own row" on public.anniversaries for select to authenticated
  using (relationship_id in (select id from public.relationships where user_id = (select auth.uid())));
create policy "members add dates to their own row" on public.anniversaries for insert to authenticated
  with check (not reminder_sent
    and relationship_id in (select id from public.relationships where user_id = (select auth.uid())));
create policy "members delete dates of their own row" on public.anniversaries for delete to authenticated
  using (relationship_id in (select id from public.relationships where user_id = (select auth.uid())));

-- A date is a calendar day, and the member's time zone is not known. At noon UTC it is that day nearly everywhere.
create function private.send_anniversary_reminders(moment timestamptz default now()) returns void
language sql security definer set search_path = '' as $$
  with due as (
    update public.anniversaries set reminder_sent = true
    where not reminder_sent and anniversary_date <= ((moment - interval '12 hours') at time zone 'UTC')::date
    returning relationship_id, anniversary_date
  )
  select private.notify(r.user_id, 'anniversary_reminder', 'Anniversary Reminder',
    to_char(due.anniversary_date, 'FMMonth FMDD') || ' is your special day with '
      || coalesce(r.partner_name, 'your partner') || '. Celebrate it together!',
    jsonb_build_object('relationshipId', r.id))
  from due join public.relationships r on r.id = due.relationship_id where r.status <> 'ended'
$$;
select cron.schedule('send-anniversary-reminders', '0 * * * *', 'select private.send_anniversary_reminders()');
