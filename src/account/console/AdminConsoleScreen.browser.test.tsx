/*
 * Runs the whole administration console in a browser against a stubbed fetch. Each test puts rows
 * or a status number into answers under a procedure's name, works the screen as a user would, and
 * checks the visible text and the arguments recorded in calls. Both are set anew before each test,
 * and the screen is rendered after the stub is in place, so its first reading is caught too. Some
 * tests put a fetch of their own over the common one to hold an answer back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AdminConsoleScreen } from './AdminConsoleScreen';

type Answers = Record<string, unknown>;
/**
 * Read at the moment of each request, so a test can change an answer between two readings.
 */
let answers: Answers;
let calls: { procedure: string; args: Record<string, unknown> }[];

/**
 * The e-mail differs in case from the one the screen is given, so the "você" mark shows that the
 * comparison ignores case.
 */
const account = { user_id: 'u1', email: 'Dona@x.example', full_name: 'Dona', blocked: false, uf: 'GO' };
/**
 * Nearly everything is null here, which brings out the texts that stand in for a missing name or
 * e-mail.
 */
const other = { user_id: 'u2', email: null, full_name: null, blocked: true, city: null, uf: null };
const tool = { area: 'cad', unique_users: 1, active_days: 2, last_used_at: null };

/** Answers the administration procedures as the backend does; a number is a refusal with that status. */
beforeEach(async () => {
  calls = [];
  answers = { admin_overview: { total_users: 2 }, admin_list_accounts: [account, other] };
  vi.stubGlobal('fetch', async (url: string | URL, init: RequestInit) => {
    // Keeps what follows "/rpc/" in the address, which is the procedure's name.
    const procedure = String(url).replace(/.*\/rpc\//, '');
    calls.push({ procedure, args: JSON.parse(String(init.body ?? '{}')) });
    // A procedure without an entry answers an empty list, so a test names just the ones it cares
    // about.
    const answer = answers[procedure] ?? [];
    if (typeof answer !== 'number') return Response.json(answer);
    // PGRST202 is PostgREST's code for a function it cannot find, and 57014 is PostgreSQL's for a
    // cancelled query. Another number, such as 500, gets XX000, an internal error.
    const code = { 404: 'PGRST202', 504: '57014' }[answer] ?? 'XX000';
    return Response.json({ code, message: '' }, { status: answer });
  });
  await render(<AdminConsoleScreen currentEmail="dona@X.example" onBack={vi.fn()} />);
});
afterEach(() => vi.unstubAllGlobals());

/**
 * The exact match matters: "Desbloquear" contains "bloquear", and a loose match ignores case, so
 * it would find both buttons.
 */
const open = (tab: string) => page.getByRole('button', { name: tab, exact: true }).click();
/**
 * Keeps the order of the calls, so the last entry is the newest request.
 */
const argsOf = (procedure: string) =>
  calls.filter((call) => call.procedure === procedure).map(({ args }) => args);

test('actions on accounts are confirmed, reported and followed by a new reading', async () => {
  await open('Contas');
  await expect.element(page.getByText('Dona · você')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Bloquear', exact: true })).toBeDisabled();
  await open('Desbloquear');
  await expect.element(page.getByText('Desbloquear esta conta?')).toBeVisible();
  // Pressing the button has so far opened the question and sent nothing.
  expect(argsOf('admin_set_account_blocked')).toEqual([]);
  await open('Confirmar');
  await expect.element(page.getByText('Conta desbloqueada.')).toBeVisible();
  expect(argsOf('admin_set_account_blocked')).toEqual([{ p_user: 'u2', p_blocked: false, p_reason: null }]);
  // One reading came from opening the tab, the second from the finished action.
  await vi.waitFor(() => expect(argsOf('admin_list_accounts')).toHaveLength(2));

  // Three failures and then a success go through the same steps. Each expects a different text, so
  // a notice left from the round before cannot satisfy the next one.
  for (const [answer, text] of [
    [{ ok: false, reason: 'cannot_delete_owner' }, 'A conta do dono não pode ser excluída.'],
    [404, 'Função ainda não instalada no banco'],
    [500, 'Não foi possível concluir a ação.'],
    [{ ok: true }, 'Conta excluída definitivamente.'],
  ]) {
    answers.admin_delete_account = answer;
    // Counted before the action, so the check below proves one further reading for refusals as
    // well as for the success.
    const readings = argsOf('admin_list_accounts').length;
    // The first card is the administrator's own and its button is disabled; the second belongs to
    // u2.
    await page.getByRole('button', { name: 'Excluir conta' }).nth(1).click();
    await expect.element(page.getByText('EXCLUIR DEFINITIVAMENTE a conta u2?')).toBeVisible();
    await open('Confirmar');
    await expect.element(page.getByText(String(text))).toBeVisible();
    await vi.waitFor(() => expect(argsOf('admin_list_accounts')).toHaveLength(readings + 1));
  }
});

test('a search is asked once a word, and the answer to an older one is dropped', async () => {
  // Holds the answer to "ru" until the test releases it, after the answer to "rui" has been asked
  // for and shown.
  const slow = Promise.withResolvers<Response>();
  const quick = fetch;
  const asked: string[] = [];
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    asked.push(JSON.parse(String(init.body)).search_text);
    return asked.at(-1) === 'ru' ? slow.promise : quick(url, init);
  });
  await open('Contas');
  const search = page.getByRole('searchbox');
  // Both letters in one task, since a slow machine pauses between two fills.
  const input = search.element() as HTMLInputElement;
  for (const text of ['r', 'ru']) {
    // React remembers the last value assigned through the element itself and ignores an input
    // event that brings no change. The prototype's setter goes round that memory, so the event
    // counts as typing.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, text);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  }
  // The null is the reading without a search from opening the tab. The "r" is missing because "ru"
  // replaced it before the text had settled.
  await vi.waitFor(() => expect(asked).toEqual([null, 'ru']));
  // The blanks around the word are not sent: the request asks for "rui".
  await search.fill(' rui ');
  await vi.waitFor(() => expect(asked).toEqual([null, 'ru', 'rui']));
  await expect.element(page.getByText('Dona · você')).toBeVisible();
  // The late answer is an empty list, so accepting it would make the card vanish.
  slow.resolve(Response.json([]));
  await slow.promise;
  // There is no event to wait for when nothing should happen, so a wrongly accepted answer gets 50
  // ms to reach the page.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText('Dona · você')).toBeVisible();
});

test('that a search found nothing is not said of the next one', async () => {
  answers.admin_list_accounts = [];
  const quick = fetch;
  // biome-ignore lint/performance/useDomNodeTextContent: hidden tabs have texts of their own
  const shown = () => document.querySelector('main')!.innerText;
  // "Nenhum" is also the start of "Nenhuma conta.", so one check serves both tabs.
  for (const tab of ['Contas', 'Erros']) {
    await open(tab);
    await page.getByRole('searchbox').fill('zzz');
    await expect.poll(shown).toContain('Nenhum');
    // Without an answer held back, the loading text could be gone before it is looked at.
    const slow = Promise.withResolvers<Response>();
    vi.stubGlobal('fetch', () => slow.promise);
    await page.getByRole('searchbox').fill('');
    await expect.poll(shown).toContain('Carregando…');
    expect(shown()).not.toContain('Nenhum');
    slow.resolve(Response.json([]));
    await expect.poll(shown).toContain('Nenhum');
    // The next tab needs the common answers again for its first reading.
    vi.stubGlobal('fetch', quick);
  }
});

test('a tab keeps what was searched for while another one is looked at', async () => {
  await open('Contas');
  await page.getByRole('searchbox').fill('rui');
  await open('Erros');
  // The role query leaves out hidden elements, so it finds the field of the visible tab. That it
  // is empty shows the tabs do not share their search.
  await expect.element(page.getByRole('searchbox')).toHaveValue('');
  await open('Contas');
  await expect.element(page.getByRole('searchbox')).toHaveValue('rui');
});

test('tool usage is filtered by period and tool', async () => {
  answers.admin_tool_usage_summary = [
    { ...tool, tool_id: 'trim', label: 'Aparar', total_events: 1000 },
    { ...tool, tool_id: 'offset', label: null, total_events: 1 },
  ];
  answers.admin_tool_usage_daily = [
    {
      usage_day: '2026-12-31',
      area: 'cad',
      tool_id: 'trim',
      label: 'Aparar',
      unique_users: 1,
      total_events: 1,
    },
  ];
  await open('Ferramentas');
  await expect.element(page.getByText('31/12/2026 - Aparar')).toBeVisible();
  await open('90 dias');
  // Exact, since "31/12/2026 - Aparar" also contains the tool's name.
  await page.getByText('Aparar', { exact: true }).click();
  await expect.element(page.getByText('Usuários que mais usam - Aparar')).toBeVisible();
  // The daily list stays at 30 days although 90 are chosen, while the user list below asks for the
  // full 90.
  expect(argsOf('admin_tool_usage_daily').at(-1)).toEqual({
    p_days: 30,
    p_tool_id: 'trim',
    limit_count: 120,
  });
  expect(argsOf('admin_tool_usage_users').at(-1)).toEqual({
    p_days: 90,
    p_tool_id: 'trim',
    search_text: null,
    limit_count: 80,
  });
  const bars = page.getByRole('button', { name: /dia\(s\) ativo/ }).elements();
  // The widest bar belongs to 1000 events. One event would be 0.1% of that, yet 4% is expected, so
  // a small figure stays visible.
  expect(bars.map((row) => row.querySelector<HTMLElement>('[style]')?.style.width)).toEqual(['100%', '4%']);
  await open('Limpar filtro');
  await vi.waitFor(() => expect(argsOf('admin_tool_usage_daily').at(-1)?.p_tool_id).toBeNull());
});

test('usage by day says which days it shows when it was cut', async () => {
  const rowsOf = (usage_day: string, count: number) =>
    Array.from({ length: count }, (_, index) => ({
      ...tool,
      usage_day,
      tool_id: `tool-${index}`,
      label: null,
      total_events: 1,
    }));
  const note = page.getByText(/^(Primeiras|Últimos) /);
  // 100 and 19 make 119 rows, one below the limit of 120, so the list counts as whole and the 30
  // day period needs no note.
  answers.admin_tool_usage_daily = [...rowsOf('2026-12-31', 100), ...rowsOf('2026-12-30', 19)];
  await open('Ferramentas');
  await expect.element(page.getByText('30/12/2026 - tool-18')).toBeVisible();
  expect(note.elements()).toHaveLength(0);
  await open('90 dias');
  await expect.element(note).toHaveTextContent('Últimos 30 dias.');

  // The twentieth row of the older day reaches the limit. Choosing another period is what has the
  // new rows read.
  answers.admin_tool_usage_daily = [...rowsOf('2026-12-31', 100), ...rowsOf('2026-12-30', 20)];
  await open('7 dias');
  await expect.element(note).toHaveTextContent('Primeiras 120 linhas: de 30/12/2026 a 31/12/2026.');
  // With every row on one day the note gives a single date and no range.
  answers.admin_tool_usage_daily = rowsOf('2026-12-31', 120);
  await open('30 dias');
  await expect.element(note).toHaveTextContent('Primeiras 120 linhas: 31/12/2026.');
});

test('a read that failed is no empty list', async () => {
  // The texts that would claim there is no data; none may appear beside a failure.
  const emptyText = /^(Nenhuma conta|Nenhum erro|Nenhum uso|Nenhum usuário|Sem uso)/;
  Object.assign(answers, {
    admin_list_accounts: 500,
    admin_list_client_errors: 404,
    admin_tool_usage_overview: 504,
    admin_tool_usage_summary: 504,
    admin_tool_usage_users: 504,
    admin_tool_usage_daily: 504,
  });
  // The three tabs cover a general failure, a missing procedure and a cancelled query. In the
  // tools tab all four readings fail, yet a single alert is expected.
  for (const [tab, failure] of [
    ['Contas', 'Não foi possível ler os dados do servidor.'],
    ['Erros', 'Função ainda não instalada no banco'],
    ['Ferramentas', 'O banco de dados interrompeu a consulta'],
  ] as const) {
    await open(tab);
    await expect.element(page.getByRole('alert')).toHaveTextContent(failure);
    expect(page.getByText(emptyText).elements()).toHaveLength(0);
  }
  // After the retry an answered zero counts as data, so the empty text is now right.
  answers.admin_tool_usage_overview = { total_events: 0 };
  for (const list of ['summary', 'users', 'daily']) answers[`admin_tool_usage_${list}`] = [];
  await open('Tentar de novo');
  await expect.element(page.getByText('Nenhum uso registrado ainda.')).toBeVisible();
  expect(page.getByRole('alert').elements()).toHaveLength(0);
});

test('the details of one error are open at a time', async () => {
  const trace = Array.from({ length: 20 }, (_, index) => `ação ${index}`);
  const platform = 'apk · Android 13';
  answers.admin_list_client_errors = [
    { id: 1, message: 'Um', stack: 'x'.repeat(2000), trace, platform, version: '2.12.3' },
    { id: 2, message: 'Dois', stack: 'pilha dois', trace: [] },
  ];
  await open('Erros');
  await expect.element(page.getByText('usuário não logado · apk')).toBeVisible();
  const details = page.getByRole('button', { name: 'ver pilha e rastro de telas' });
  await details.first().click();
  // Of the 20 entries the last 12 are shown, those with index 8 to 19.
  expect(
    page
      .getByRole('listitem')
      .elements()
      .map((entry) => entry.textContent),
  ).toEqual(trace.slice(8));
  // The open card's button has changed its text, so this locator now matches just the second
  // error's button.
  await details.click();
  await expect.element(page.getByText('pilha dois')).toBeVisible();
  // The first trace closed with its card, and the second error's empty trace draws no list.
  expect(page.getByRole('listitem').elements()).toHaveLength(0);
});
