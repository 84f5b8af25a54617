-- Nobody speaks as the assistant, and badges tell of a dating profile only to those who may open it.

-- The built-in assistant's name, however it is written, belongs to it alone.
create function private.sounds_like_assistant(name text) returns boolean
language sql immutable set search_path = '' as $$
  select regexp_replace(private.plain_name(coalesce(name, '')), '[^a-z0-9]', '', 'g') like '%tethervow%'
$$;
revoke execute on function private.sounds_like_assistant from public, anon;
grant execute on function private.sounds_like_assistant to authenticated, service_role;

create function private.keep_name_of_assistant() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if private.sounds_like_assistant(new.full_name) and new.id is distinct from private.assistant_id() then
    -- A new account is made anyway; its owner chooses another name.
    if tg_op = 'INSERT' then
      new.full_name := 'New Member';
    elsif new.full_name is distinct from old.full_name and (select auth.uid()) is not null then
      perform private.refuse('This name belongs to Tethervow. Please enter your own name.');
    end if;
  end if;
  return new;
end $$;
revoke execute on function private.keep_name_of_assistant from public, anon, authenticated;
create trigger keep_name_of_assistant before insert or update of full_name on public.users
  for each row execute function private.keep_name_of_assistant();

alter policy "members see badges" on public.user_dating_badges
  using (user_id = (select auth.uid()) or (select private.is_admin()) or public.get_dating_profile(user_id) is not null);
