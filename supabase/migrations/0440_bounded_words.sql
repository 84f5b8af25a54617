-- Every message is compared with every active phrase. One of some 100,000 characters is too much for that, and nobody
-- could write to anybody.
update public.trigger_words set active = false where length(word_phrase) > 200;
alter table public.trigger_words
  add constraint trigger_words_length_check check (length(word_phrase) <= 200) not valid;

-- Every chat reads them.
alter table public.warning_templates add constraint warning_templates_length_check check (
  length(title_template) <= 500 and length(message_template) <= 2000 and length(in_chat_warning_template) <= 2000
  and length(description) <= 2000) not valid;
