import { type Caller, type Database, type DatabaseError, onlyRow, runAs } from './database.ts';
import { Refusal } from './refusal.ts';

interface Procedure {
  name: string;
  args: { name: string; type: string; isOptional: boolean }[];
  returnsRows: boolean;
  returnsNothing: boolean;
}

/** The procedures that clients may name; the grants decide who may run them. */
export async function loadProcedures(database: Database): Promise<Map<string, Procedure>> {
  const { rows } = await database.query<Procedure>(`
    select p.proname as name, p.proretset as "returnsRows", p.prorettype = 'void'::regtype as "returnsNothing",
      coalesce((
        select json_agg(json_build_object(
          'name', p.proargnames[i],
          'type', format_type(p.proargtypes[i - 1], null),
          'isOptional', i > p.pronargs - p.pronargdefaults
        ) order by i)
        from generate_series(1, p.pronargs) i
      ), '[]') as args
    from pg_proc p
    where p.pronamespace = 'public'::regnamespace
  `);
  return new Map(rows.map((row) => [row.name, row]));
}

/** HTTP status by the class of the database's error code. */
const statusByClass: Record<string, number> = { 22: 400, 23: 409, P0: 400 };

interface ProcedureCall {
  name: string;
  argsJson: string;
  caller: Caller;
}

/** Runs a procedure with the caller's rights and answers its result as JSON text, empty for none. */
export async function callProcedure(
  database: Database,
  procedures: Map<string, Procedure>,
  { name, argsJson, caller }: ProcedureCall,
) {
  const given = Object.keys(JSON.parse(argsJson || '{}') ?? {});
  const procedure = procedures.get(name);
  const args = procedure?.args ?? [];
  const isKnown =
    procedure &&
    given.every((key) => args.some((arg) => arg.name === key)) &&
    args.every((arg) => arg.isOptional || given.includes(arg.name));
  if (!isKnown) {
    throw new Refusal(404, 'PGRST202', `Could not find the function public.${name}(${given.join(', ')})`);
  }
  try {
    return await runAs(database, caller, async (transaction) => {
      const call = buildCall(procedure, given);
      return onlyRow(await transaction.query<{ answer: string }>(call, [argsJson || '{}'])).answer;
    });
  } catch (error) {
    const { code, message } = error as DatabaseError;
    if (code === '42501') throw new Refusal(caller.claims ? 403 : 401, code, message);
    const status = statusByClass[code?.slice(0, 2) ?? ''];
    if (!status) throw error;
    throw new Refusal(status, code ?? '', message);
  }
}

/** The hosted service leaves out further rows without a word. So does this one: tests notice it before users do. */
const maxRows = 1000;

/** Names come from the database's own catalogue; values only ever travel as the one parameter. */
function buildCall({ name, args, returnsRows, returnsNothing }: Procedure, given: string[]) {
  const used = args.filter((arg) => given.includes(arg.name));
  const columns = used.map((arg) => `"${arg.name}" ${arg.type}`).join(', ');
  const source = used.length
    ? `json_to_record($1::text::json) as given(${columns})`
    : '(select $1::text) given';
  const call = `public."${name}"(${used.map((arg) => `"${arg.name}" => given."${arg.name}"`).join(', ')})`;
  if (returnsNothing) return `select ${call}, '' as answer from ${source}`;
  return returnsRows
    ? `select coalesce(json_agg(result), '[]')::text as answer
      from (select called.* from ${source}, lateral ${call} called limit ${maxRows}) result`
    : `select to_json(${call})::text as answer from ${source}`;
}
