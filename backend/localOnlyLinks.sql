-- Who signs up doesn't prove to own the address: the account takes its password from the mail that was followed.
alter table auth.one_time_tokens add column encrypted_password text, add column raw_user_meta_data jsonb;
