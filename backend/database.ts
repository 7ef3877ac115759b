import { readdirSync, readFileSync } from 'node:fs';
import { PGlite, type Transaction } from '@electric-sql/pglite';
import type { Claims } from './tokens.ts';

export type Database = PGlite;

/** What users say about themselves; the program's own fields. */
export type Profile = Record<string, unknown>;

/** A row of `auth.users`. */
export interface UserRow {
  id: string;
  email: string;
  encrypted_password: string | null;
  email_confirmed_at: string | null;
  last_sign_in_at: string | null;
  raw_user_meta_data: Profile;
  created_at: string;
  updated_at: string;
}

/** What a failed query throws. */
export type DatabaseError = Error & { code?: string };

export interface Caller {
  /** Null for whoever is signed out. */
  claims: Claims | null;
  address: string;
}

/**
 * Opens the database in a folder and brings its schema up to date: each SQL file runs once, in the order of
 * the names. A change to the schema is a new file.
 */
export async function openDatabase(folder: string): Promise<Database> {
  const database = await PGlite.create(folder);
  await database.exec(`
    create schema if not exists local_server;
    create table if not exists local_server.applied_files (name text primary key);
    -- As they were once called.
    update local_server.applied_files set name = replace(name, 'hosted', 'localOnly') where name like 'hosted%';
  `);
  const { rows } = await database.query<{ name: string }>('select name from local_server.applied_files');
  const applied = new Set(rows.map((row) => row.name));
  const schemaFiles = readdirSync(new URL('schema/', import.meta.url)).sort();
  for (const name of [
    'localOnly.sql',
    'localOnlyLinks.sql',
    ...schemaFiles.map((file) => `schema/${file}`),
  ]) {
    if (applied.has(name)) continue;
    const sql = readFileSync(new URL(name, import.meta.url), 'utf8');
    await database.transaction(async (transaction) => {
      await transaction.exec(sql);
      await transaction.query('insert into local_server.applied_files values ($1)', [name]);
    });
  }
  return database;
}

/** The row of a query that always gives one. */
export function onlyRow<Row>({ rows }: { rows: Row[] }): Row {
  const [row] = rows;
  if (row === undefined) throw new Error('The query gave no row');
  return row;
}

/** Runs a piece of work with a caller's rights, so that the database's own rules decide what it may do. */
export function runAs<Result>(
  database: Database,
  { claims, address }: Caller,
  work: (transaction: Transaction) => Promise<Result>,
): Promise<Result> {
  return database.transaction(async (transaction) => {
    await transaction.query(
      `select set_config('request.jwt.claims', $1, true), set_config('request.headers', $2, true),
        set_config('role', $3, true)`,
      [
        JSON.stringify(claims ?? { role: 'anon' }),
        JSON.stringify({ 'x-forwarded-for': address }),
        claims ? 'authenticated' : 'anon',
      ],
    );
    return work(transaction);
  });
}
