-- Who opened the mailed link has proven the address: no code is asked for it again.
create or replace function public.confirm_mailed_address(p_token_hash text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  mail public.account_mails;
begin
  select m.* into mail
  from public.account_mails m join auth.users u on u.id = m.user_id and lower(u.email) = m.email
  where m.token_hash = p_token_hash and m.purpose = 'verify_email' and m.expires_at > now()
  for update of m;
  if not found then
    return false;
  end if;
  if mail.used_at is not null then
    return exists (select from public.profiles where id = mail.user_id and is_verified);
  end if;
  update public.account_mails set used_at = now() where id = mail.id;
  update public.users set email_verified = true where id = mail.user_id and not email_verified;
  update public.profiles set is_verified = true where id = mail.user_id;
  return found;
end $$;

update public.users u set email_verified = true
from public.account_mails m
where not u.email_verified and m.user_id = u.id and m.email = lower(u.email)
  and m.purpose = 'verify_email' and m.used_at is not null;
