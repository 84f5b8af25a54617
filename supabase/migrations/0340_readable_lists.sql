-- Lists that others read hold texts alone: an entry that is null, or a list in a list, stops the screen of whoever comes
-- across it, staff's queue of posts included.

create function private.is_list_of_texts(list text[]) returns boolean
language sql immutable parallel safe set search_path = '' as $$
  select coalesce(array_ndims(list), 1) = 1 and not exists (select from unnest(list) entry where entry is null)
$$;
revoke execute on function private.is_list_of_texts from public, anon;
grant execute on function private.is_list_of_texts to authenticated, service_role;

-- Each prompt as {question, answer}.
create function private.is_list_of_prompts(list jsonb) returns boolean
language sql immutable parallel safe set search_path = '' as $$
  select case jsonb_typeof(list) when 'array' then not exists (
    select from jsonb_array_elements(list) prompt
    where (jsonb_typeof(prompt), jsonb_typeof(prompt -> 'question'), jsonb_typeof(prompt -> 'answer'))
      is distinct from ('object', 'string', 'string')
  ) else false end
$$;
revoke execute on function private.is_list_of_prompts from public, anon;
grant execute on function private.is_list_of_prompts to authenticated, service_role;

update public.posts set media_urls = array(select entry from unnest(media_urls) entry where entry is not null)
where not private.is_list_of_texts(media_urls);
alter table public.posts add constraint posts_media_are_texts check (private.is_list_of_texts(media_urls));

update public.false_relationship_reports
set evidence_urls = array(select entry from unnest(evidence_urls) entry where entry is not null)
where not private.is_list_of_texts(evidence_urls);
alter table public.false_relationship_reports
  add constraint false_relationship_reports_evidence_are_texts check (private.is_list_of_texts(evidence_urls));

update public.dating_date_requests
set suggested_activities = array(select entry from unnest(suggested_activities) entry where entry is not null)
where not private.is_list_of_texts(suggested_activities);
alter table public.dating_date_requests
  add constraint dating_date_requests_activities_are_texts check (private.is_list_of_texts(suggested_activities));

update public.dating_profiles set
  relationship_goals = case when private.is_list_of_texts(relationship_goals) then relationship_goals end,
  interests = case when private.is_list_of_texts(interests) then interests end,
  "values" = case when private.is_list_of_texts("values") then "values" end,
  prompts = case when private.is_list_of_prompts(prompts) then prompts end
where not (private.is_list_of_texts(relationship_goals) and private.is_list_of_texts(interests)
  and private.is_list_of_texts("values")) or not private.is_list_of_prompts(prompts);
alter table public.dating_profiles
  add constraint dating_profiles_lists_are_texts check (private.is_list_of_texts(relationship_goals)
    and private.is_list_of_texts(interests) and private.is_list_of_texts("values")),
  add constraint dating_profiles_prompts_have_answers
    check (prompts is null or private.is_list_of_prompts(prompts));
