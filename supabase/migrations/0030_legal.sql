-- Legal documents, who accepted which version, and the texts that an installation starts with.

/* Documents ------------------------------------------------------------------------------------------------ */

create table public.legal_documents (
  id uuid primary key default gen_random_uuid(),
  title text not null check (title <> ''),
  slug text not null check (slug <> ''),
  -- Headings, paragraphs and lists as HTML. Readers draw nothing else of it.
  content text not null check (content <> ''),
  -- A new text worth a new acceptance gets another version. Compared as text, so "1.0" is not "1.0.0".
  version text not null default '1.0.0' check (version <> ''),
  is_active boolean not null default true,
  is_required boolean not null default false,
  display_location text[] not null default '{}'
    check (display_location <@ array['signup', 'settings', 'search', 'relationship']),
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  created_by uuid references public.users (id) on delete set null,
  last_updated_by uuid references public.users (id) on delete set null
);
alter table public.legal_documents enable row level security;
revoke all on public.legal_documents from anon, authenticated;
grant select on public.legal_documents to anon;
grant select, insert, update, delete on public.legal_documents to authenticated;

create policy "everybody reads what is in force" on public.legal_documents for select to anon using (is_active);

create policy "members read what is in force, admins everything" on public.legal_documents
  for select to authenticated
  using (is_active or (select private.is_admin()));

create policy "admins add documents" on public.legal_documents for insert to authenticated
  with check ((select private.is_admin()));

create policy "admins change documents" on public.legal_documents for update to authenticated
  using ((select private.is_admin()));

create policy "admins delete documents" on public.legal_documents for delete to authenticated
  using ((select private.is_admin()));

-- A page shows the one active document of its address.
create unique index legal_documents_active_slug_key on public.legal_documents (slug) where is_active;
create index legal_documents_created_by_idx on public.legal_documents (created_by);
create index legal_documents_last_updated_by_idx on public.legal_documents (last_updated_by);

create trigger touch before update on public.legal_documents
  for each row execute function private.touch_updated_at();

create trigger refuse_unless_admin before insert or update or delete on public.legal_documents
  for each statement execute function private.refuse_unless_admin();

/* Acceptances ---------------------------------------------------------------------------------------------- */

create table public.user_legal_acceptances (
  user_id uuid not null references public.users (id) on delete cascade,
  -- No foreign key: who accepted what is known for longer than the document is there.
  document_id uuid not null,
  document_title text,
  document_version text not null check (length(document_version) <= 100),
  context text not null check (context in ('signup', 'manual', 'update', 'relationship_registration')),
  accepted_at timestamptz not null default now(),
  primary key (user_id, document_id)
);
alter table public.user_legal_acceptances enable row level security;
revoke all on public.user_legal_acceptances from anon, authenticated;
grant select, insert (user_id, document_id, document_version, context),
  update (user_id, document_id, document_version, context)
on public.user_legal_acceptances to authenticated;

create policy "members read what they accepted, admins who accepted what" on public.user_legal_acceptances
  for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_admin()));

create policy "members accept for themselves" on public.user_legal_acceptances for insert to authenticated
  with check (user_id = (select auth.uid()));

create policy "members accept newer versions for themselves" on public.user_legal_acceptances
  for update to authenticated
  using (user_id = (select auth.uid()));

create index user_legal_acceptances_document_id_idx on public.user_legal_acceptances (document_id);

-- Nobody accepts a text that isn't there to be read. Whoever still had the former one open is asked again.
create function private.guard_acceptance() returns trigger
language plpgsql set search_path = '' as $$
begin
  -- Who accepted one text can't have it pass for another's acceptance, and so be gone.
  if tg_op = 'UPDATE' then new.document_id := old.document_id; end if;
  select title into new.document_title from public.legal_documents
  where id = new.document_id and version = new.document_version;
  if private.is_client_write() then
    if not found then return null; end if;
    new.accepted_at := now();
  end if;
  return new;
end $$;
revoke execute on function private.guard_acceptance from public, anon, authenticated;

create trigger guard before insert or update on public.user_legal_acceptances
  for each row execute function private.guard_acceptance();

-- Runs as the caller, so the policies above decide. A newer acceptance takes the place of the older one.
create function public.insert_user_legal_acceptance(
  p_user_id uuid, p_document_id uuid, p_document_version text, p_context text
) returns void
language sql set search_path = '' as $$
  insert into public.user_legal_acceptances (user_id, document_id, document_version, context)
  values (p_user_id, p_document_id, p_document_version, p_context)
  on conflict (user_id, document_id) do update
  set document_version = excluded.document_version, context = excluded.context
$$;

-- How many members accepted each document, for the editor. Others than admins count only themselves.
create function public.count_legal_acceptances() returns table (document_id uuid, acceptances bigint)
language sql stable set search_path = '' as $$
  select a.document_id, count(*) from public.user_legal_acceptances a group by a.document_id
$$;

revoke execute on function public.insert_user_legal_acceptance, public.count_legal_acceptances from public, anon;
grant execute on function public.insert_user_legal_acceptance, public.count_legal_acceptances to authenticated;

/* The texts ------------------------------------------------------------------------------------------------ */

insert into public.legal_documents (slug, title, is_required, display_location, content) values
('terms-of-service', 'Terms of Service', true, '{signup,settings}', $html$
<h2>What Tethervow is for</h2>
<p>Tethervow is a place where couples register their relationship together and where others can see that two people are in one. Around it you can share posts, reels and stories, write messages, date and find professional help. These terms are the agreement between you and whoever operates this service.</p>
<h2>Your account</h2>
<ul>
<li>You must be at least 18 years old.</li>
<li>Use your real name and your own phone number, e-mail address and pictures. One person, one account.</li>
<li>Keep your password to yourself. What happens through your account is your responsibility until you tell us that somebody else has got in.</li>
</ul>
<h2>Registering a relationship</h2>
<ul>
<li>Register only a relationship that exists, and only with your partner's knowledge and consent.</li>
<li>A relationship counts as verified only after your partner has accepted it.</li>
<li>Either of you can ask to end a registered relationship. The other is asked to confirm. Without an answer within 7 days the relationship ends by itself.</li>
<li>Anybody can report a registration as false. Our staff look at every report. A false registration can cost you your account.</li>
</ul>
<h2>What you post stays yours</h2>
<p>You keep all rights to what you write, photograph and film. You allow us to store it, to show it to the people you share it with, and to adapt its size and format for their devices. This permission ends when you delete it, except for copies that others received from you, such as messages.</p>
<h2>What is not allowed</h2>
<ul>
<li>Threatening, harassing, stalking or shaming anybody, whether a partner, a former partner or a stranger.</li>
<li>Publishing intimate pictures or private details of another person without their consent.</li>
<li>Pretending to be somebody else, or using somebody else's face or phone number.</li>
<li>Fraud, spam, and anything that is against the law.</li>
<li>Collecting members' data by automated means, or trying to get around the protection of the service.</li>
</ul>
<p>The Community Guidelines say more about this.</p>
<h2>When rules are broken</h2>
<p>We may remove content, stop you from using single features, or suspend your account. You are told the reason and can appeal in the application. Somebody who did not take the decision should look at your appeal wherever that is possible.</p>
<h2>Advertising and payments</h2>
<p>You can pay to have a post or reel shown as an advertisement. An advertisement runs after our staff have approved it and confirmed the payment. You are responsible for what it says.</p>
<h2>The assistant and professional help</h2>
<p>Tethervow AI gives general information and can be wrong. It is no doctor, therapist or lawyer. Professionals who offer help through the application act on their own account. In an emergency, call the emergency services where you are.</p>
<h2>What we can and can't promise</h2>
<p>We take care that the service is available and that what the registry shows is right, but we can't guarantee either. An entry in the registry, or the lack of one, proves nothing about a person. We are liable for damage that we cause intentionally or through gross negligence, and wherever the law does not allow liability to be limited.</p>
<h2>Leaving</h2>
<p>You can delete your account at any time in the settings. If we change these terms, we ask you to accept the new version. If you don't agree, you can delete your account.</p>
$html$),

('privacy-policy', 'Privacy Policy', true, '{signup,settings}', $html$
<h2>In short</h2>
<p>Tethervow makes relationships visible, so some of what you enter is meant to be seen by others. This page says what we hold, who sees it, and what you can do about it.</p>
<h2>What we hold</h2>
<ul>
<li>Your account: name, e-mail address, phone number, picture and, if you give them, gender and date of birth. Your password is stored only in a form that can't be read back.</li>
<li>Your relationships: partner, type, status, dates, and the photo of your partner's face that you add when you register.</li>
<li>What you share: posts, reels, stories, comments, likes, follows and messages, with their pictures and files.</li>
<li>Proof of identity, if you choose to verify yourself: codes, and the documents you upload for review. The photo of a document is deleted 30 days after the review.</li>
<li>Your dating profile and your place, if you use dating.</li>
<li>Technical data: your devices' push addresses, your sign-ins, when you were last active, and a log of important actions.</li>
</ul>
<h2>Faces</h2>
<p>From the photo of a partner's face we compute a series of numbers that describes the face. It serves one purpose: to find a verified relationship when somebody searches with a photo. It is a sensitive kind of data. Add a photo only if the person in it agrees. When a relationship or an account is deleted, the numbers that belong to it are deleted too.</p>
<h2>Who sees what</h2>
<ul>
<li>Every signed-in member sees your name, your picture, which proofs you have passed, and your registered relationships.</li>
<li>Posts and reels that were approved can be seen by anybody who has the link.</li>
<li>Messages are seen by the people in the conversation. Staff see a message when somebody reports it.</li>
<li>Your e-mail address, phone number and date of birth are not shown to other members. Somebody who already knows your phone number can find your relationship with it, unless you switch this off.</li>
<li>Staff see what they need to review reports, documents and payments.</li>
</ul>
<h2>Who works for us</h2>
<p>Other companies run parts of the service on our behalf: hosting, sending e-mails, text messages and push notifications, comparing faces, and the language model behind Tethervow AI. They get only what their part needs. We sell your data to nobody.</p>
<h2>How long</h2>
<p>We keep your data for as long as you have an account. If you delete it, your profile, relationships, posts, comments, messages and documents are deleted with it. Records of payments stay for as long as the law requires.</p>
<h2>Your rights</h2>
<ul>
<li>See and correct your details in the application.</li>
<li>Choose in the settings who sees when you are online, whether you can be found in the search, and what you are notified about.</li>
<li>Ask for a copy of your data, or object to how it is used.</li>
<li>Delete your account in the settings.</li>
<li>Complain to the data protection authority where you live.</li>
</ul>
<h2>If you are in the registry without an account</h2>
<p>Somebody may have named you as their partner. You can create an account with your phone number to accept or decline the registration, or ask our support to remove it.</p>
$html$),

('community-guidelines', 'Community Guidelines', false, '{settings}', $html$
<h2>Be honest</h2>
<p>The registry is only worth something if it is true. Register the relationship you have, end it when it is over, and never use a registration to put pressure on somebody.</p>
<h2>Be kind</h2>
<ul>
<li>Argue with what people say, not with who they are. Hate against people for their origin, religion, sex, orientation, disability or looks has no place here.</li>
<li>A breakup is not a reason to expose somebody. Don't post accusations, private messages or intimate pictures.</li>
<li>No means no, in dating and in messages. If somebody blocks you, leave them alone.</li>
</ul>
<h2>Keep it safe</h2>
<ul>
<li>No nudity, no sexual content, and nothing that sexualises minors. We report the latter to the authorities.</li>
<li>No threats, no praise of violence, no encouragement to self-harm.</li>
<li>No scams. Nobody from our staff will ever ask for your password or a code.</li>
</ul>
<h2>Say something</h2>
<p>Every post, reel, comment, message and profile has a way to report it. Reports are confidential. If you or somebody else is in danger, call the emergency services first.</p>
<h2>What happens then</h2>
<p>Depending on how serious it is, we remove the content, switch off single features for the member, or suspend the account. Whoever is affected can appeal in the application.</p>
$html$),

('public-registry-disclaimer', 'Public Registry Disclaimer', false, '{search,settings}', $html$
<h2>What you see here</h2>
<p>The registry shows relationships that members have entered themselves. "Verified" means that both partners have confirmed the relationship in the application. It does not mean that we, or any authority, have checked it.</p>
<h2>What it doesn't tell you</h2>
<ul>
<li>A person without an entry may well be in a relationship. Most relationships are not registered here.</li>
<li>An entry can be out of date, or wrong. Two people can share a name.</li>
<li>A search by photo compares faces and can be mistaken. A similar face is a hint, never a proof of identity.</li>
</ul>
<h2>How you may use it</h2>
<ul>
<li>Use the search for your own personal decisions. Talk to the person before you draw conclusions.</li>
<li>Don't use it to stalk, expose, threaten or blackmail anybody, or for decisions about jobs, loans, housing or insurance.</li>
<li>Don't copy entries out of the registry to publish them elsewhere.</li>
</ul>
<h2>If an entry about you is wrong</h2>
<p>Report it from the relationship itself. Our staff look at every report and remove what turns out to be false.</p>
$html$),

('relationship-registration-consent', 'Relationship Registration Consent', false, '{relationship}', $html$
<h2>What you are about to do</h2>
<p>You are registering a relationship between you and another person. Please read this before you confirm.</p>
<h2>You confirm</h2>
<ul>
<li>The relationship exists, and what you entered about it is true.</li>
<li>Your partner knows about this registration and agrees to it.</li>
<li>Your partner agrees that you upload the photo of their face.</li>
<li>Both of you are at least 18 years old.</li>
</ul>
<h2>What happens next</h2>
<ul>
<li>Your partner is asked to accept or decline. Until then the relationship is pending.</li>
<li>Once it is accepted, both of your names, the type of the relationship and its dates can be found in the public registry by every member.</li>
<li>From the photo we compute a description of the face. With it, a member who has a photo of the same person can find the verified relationship.</li>
<li>If one of you is already registered with somebody else, that partner is told.</li>
</ul>
<h2>Changing your mind</h2>
<p>Each of you can ask to end the relationship at any time. The other one is asked to confirm, and after 7 days without an answer it ends by itself. The photo and what was computed from it are deleted when the relationship or the account is deleted.</p>
<h2>False registrations</h2>
<p>Registering somebody without their consent harms them. It leads to the removal of the entry and may lead to the loss of your account.</p>
$html$);
