-- `p_seen_start`: the time that the professional agrees to. The member may have moved the booking meanwhile.
drop function public.confirm_booking(uuid);
create function public.confirm_booking(p_id uuid, p_seen_start timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
begin
  perform private.refuse_unless(private.booking_side(booking) = 'professional', 'Only the professional can confirm a booking.');
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(booking.user_id);
  if booking.scheduled_date <> p_seen_start then
    perform private.invalid('This booking has moved to another time. Please look at it again.');
  end if;
  if booking.status = 'confirmed' then return; end if;
  update public.professional_sessions set status = 'confirmed', updated_at = now() where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Confirmed', ' has confirmed your booking.');
end $$;
revoke execute on function public.confirm_booking from public, anon;
grant execute on function public.confirm_booking to authenticated, service_role;
