-- Projects that grant nothing by default, as hosted ones now do, left the service role without tables, and members
-- without the procedures below. Elsewhere this changes nothing.

grant select, insert, update, delete on all tables in schema public to service_role;
grant execute on all functions in schema public to service_role;

grant execute on function
  public.accept_relationship_request(uuid),
  public.approve_identity_document(uuid),
  public.check_verification_code(text,text,text),
  public.confirm_relationship_end(uuid),
  public.count_legal_acceptances(),
  public.create_notification(uuid,text,text,text,jsonb),
  public.delete_user_account(),
  public.end_reported_relationship(uuid),
  public.find_professionals(uuid,boolean,uuid,numeric,text,integer),
  public.get_member_relationship(uuid),
  public.get_profile(uuid),
  public.insert_user_legal_acceptance(uuid,uuid,text,text),
  public.link_relationships_by_phone(),
  public.open_conversation(uuid),
  public.presence_of(uuid[]),
  public.received_reviews(),
  public.register_relationship(text,text,text,uuid,text,integer,integer,text,uuid),
  public.reject_identity_document(uuid,text),
  public.reject_relationship_end(uuid),
  public.reject_relationship_request(uuid),
  public.report_false_relationship(uuid,text,text[]),
  public.request_relationship_end(uuid,text,uuid),
  public.resolve_false_relationship_report(uuid,text,text),
  public.search_users(text),
  public.staff_delete_relationship(uuid),
  public.staff_end_relationship(uuid),
  public.staff_request_relationship_end(uuid),
  public.staff_verify_relationship(uuid),
  public.stay_online(),
  public.withdraw_relationship_end(uuid)
to authenticated;

-- Identity columns need no rights on their sequences.
revoke all on all sequences in schema public from anon, authenticated;
