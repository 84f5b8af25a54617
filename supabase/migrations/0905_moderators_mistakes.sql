-- What one wrong entry of a moderator did to others.

-- Every message is compared with every active phrase. One of some 100,000 characters is too much for that, and nobody
-- could write to anybody.
update public.trigger_words set active = false where length(word_phrase) > 200;
alter table public.trigger_words
  add constraint trigger_words_length_check check (length(word_phrase) <= 200) not valid;

-- Every chat reads them.
alter table public.warning_templates add constraint warning_templates_length_check check (
  length(title_template) <= 500 and length(message_template) <= 2000 and length(in_chat_warning_template) <= 2000
  and length(description) <= 2000) not valid;

-- `all` among the features bans the member. Without any, a report would be settled and nobody restricted.
create or replace function private.restrict_member(member uuid, features text[], why text, report uuid default null) returns void
language plpgsql set search_path = '' as $$
begin
  if coalesce(cardinality(features), 0) = 0 then
    raise exception 'Choose what to restrict the member from.' using errcode = '22023';
  end if;
  perform private.lock_lower_member(member);
  perform private.refuse_unless(member is distinct from private.assistant_id(), 'The assistant can''t be banned.');
  insert into public.user_restrictions (user_id, restricted_feature, reason, restricted_by, report_id)
  select member, feature, why, (select auth.uid()), report
  from unnest(features) with ordinality chosen (feature, place) group by feature order by min(place);
  if 'all' = any (features) then
    update public.users set banned_at = now(), banned_by = (select auth.uid()), ban_reason = why where id = member;
  end if;
end $$;
