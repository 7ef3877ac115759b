/*
 * Plays through accounts in a real browser: what follows a user from one device to another, and
 * what must stay hidden from anybody else. Each device is a browser context with storage of its
 * own, so data can pass between two of them only by way of the server. The steps follow a fixed
 * order, because one device has to finish sending before the other can find anything. Links to new
 * passwords are taken from the log of the test server, where the mails end up.
 */
import { readFile } from 'node:fs/promises';
import { type Browser, expect, type Page, test } from '@playwright/test';
import {
  boxOf,
  expectProjects,
  expectStored,
  openProgram,
  openProjectList,
  openPropertyInfo,
  password,
  signIn,
  signOut,
  signUp,
  startExampleProject,
  syncProjects,
  tap,
} from './road';
import { adminEmail, logFile } from './testServer';

/**
 * A new context shares neither cookies nor localStorage with the others, so this page starts
 * signed out, like a second device. A page opened from an existing context would share its
 * session.
 */
async function openDevice(browser: Browser): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await openProgram(page);
  return page;
}

async function drawSignature(page: Page) {
  await tap(page, /Desenhar/);
  const { x, y } = await boxOf(page.getByRole('dialog').locator('canvas'));
  await page.mouse.move(x + 40, y + 40);
  await page.mouse.down();
  // Four intermediate moves make a stroke with several points; a single jump would give the canvas
  // only its end.
  await page.mouse.move(x + 200, y + 90, { steps: 4 });
  await page.mouse.up();
  await tap(page, 'Salvar no perfil');
}

test.use({ serviceWorkers: 'block' });

test('projects, company and signature follow their user, and nobody else sees them', async ({
  page: phone,
  browser,
}) => {
  // Triples the time limit, as this test signs in repeatedly and synchronises two devices.
  test.slow();
  await openProgram(phone);
  const ana = await signUp(phone);
  await startExampleProject(phone);
  await openPropertyInfo(phone);
  await phone.getByLabel('Nome da empresa').fill('Horizonte Topografia');
  await drawSignature(phone);
  // A locator is looked up anew at each use, so this one also serves after the reload and for the
  // other users of the phone below.
  const signature = phone.getByRole('img', { name: 'Assinatura visual do RT' });
  await expect(signature).toBeVisible();
  await phone.reload();
  await openProjectList(phone);
  await syncProjects(phone);

  const tablet = await openDevice(browser);
  await signIn(tablet, ana);
  await openProjectList(tablet);
  await tap(tablet, 'Abrir projeto Fazenda Modelo (exemplo)');
  await tablet.getByLabel('Nome do Imóvel').fill('Fazenda do Tablet');
  await tablet.reload();
  await openProjectList(tablet);
  // The tablet has to send the new name before the phone synchronises; the other way round, the
  // phone would still list the old one.
  await syncProjects(tablet);
  await syncProjects(phone);
  await expectProjects(phone, ['Fazenda do Tablet']);

  await tap(phone, 'Voltar');
  await tap(phone, 'Voltar');
  await signOut(phone);
  // A second user on the same browser: whatever the first one left in its storage would show up in
  // the empty list, the company name or the signature checked below.
  await signUp(phone);
  await openProjectList(phone);
  await expect(phone.getByText('Nenhum projeto salvo ainda')).toBeVisible();
  await startExampleProject(phone);
  await openPropertyInfo(phone);
  await expect(phone.getByLabel('Nome da empresa')).toHaveValue('');
  await expect(signature).toHaveCount(0);

  await phone.reload();
  await signOut(phone);
  await signIn(phone, ana);
  await openProjectList(phone);
  await expectProjects(phone, ['Fazenda do Tablet']);
  await tap(phone, 'Abrir projeto Fazenda do Tablet');
  // These were taken off the screen for the second user but not lost: signing in again brings back
  // the company and the signature.
  await expect(phone.getByLabel('Nome da empresa')).toHaveValue('Horizonte Topografia');
  await expect(signature).toBeVisible();
});

test('the company named in the account stands on the documents of each device', {
  tag: '@oldest',
}, async ({ page, browser }) => {
  await openProgram(page);
  const ana = await signUp(page);
  await tap(page, 'Abrir conta');
  await tap(page, 'Editar perfil');
  await page.getByLabel('Empresa').fill('Horizonte Topografia');
  await tap(page, 'Salvar');
  await expect(page.getByText('Horizonte Topografia')).toBeVisible();

  const tablet = await openDevice(browser);
  await signIn(tablet, ana);
  await startExampleProject(tablet);
  await openPropertyInfo(tablet);
  // Nobody typed the company on this device, so it can only have come from the account.
  await expect(tablet.getByLabel('Nome da empresa')).toHaveValue('Horizonte Topografia');
});

test('signing out in one window closes the project in the others', async ({ page, context }) => {
  await openProgram(page);
  await signUp(page);
  await startExampleProject(page);
  // Leaves the question open on purpose, so that signing out elsewhere has to clear away a dialog
  // as well as the project.
  await tap(page, 'Início');
  await expect(page.getByText('Sair deste projeto?')).toBeVisible();

  // A page of the same context shares the session and storage with the first, which makes it a
  // second window and not, as with openDevice, a second device.
  const other = await context.newPage();
  await openProgram(other);
  await signOut(other);
  await expect(page.getByRole('heading', { name: 'Entrar no Velunor' })).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByText('289,4721 ha')).toHaveCount(0);
});

async function choosePassword(page: Page, newPassword: string) {
  // Labels are matched by part and regardless of case, so without exact this would also find
  // "Confirmar nova senha" and fail on two fields.
  await page.getByLabel('Nova senha', { exact: true }).fill(newPassword);
  await page.getByLabel('Confirmar nova senha').fill(newPassword);
  await tap(page, 'Atualizar senha');
}

/** Asks for the mail that leads to a new password, follows its link and chooses one; answers the link. */
async function resetPassword(page: Page, email: string, newPassword: string): Promise<string> {
  await tap(page, 'Esqueci minha senha');
  await expect(page.getByRole('heading', { name: 'Esqueci minha senha' })).toBeVisible();
  await page.getByLabel('E-mail').fill(email);
  await tap(page, 'Enviar instruções');
  await expect(page.getByText('Se este e-mail estiver cadastrado')).toBeVisible();
  // The log has one line per mail, and signing up may have sent one to this address too. The last
  // line is the one just asked for.
  const mails = (await readFile(logFile, 'utf8')).split('\n').filter((line) => line.includes(email));
  const [link] = mails.at(-1)?.match(/http\S+/) ?? [];
  if (!link) throw new Error(`No link was mailed to ${email}`);
  await page.goto(link);
  await choosePassword(page, newPassword);
  await tap(page, 'Ir para o login');
  // The link has signed the user in by now, so callers go on without signIn.
  await expect(page.getByText('Seu espaço Velunor')).toBeVisible();
  return link;
}

test('a mailed link sets a new password and shuts the other devices out', async ({
  page: phone,
  browser,
}) => {
  const newPassword = 'cerca-nova-1984';
  await openProgram(phone);
  const email = await signUp(phone);
  await startExampleProject(phone);
  // The project must have reached the server before the tablet looks for it.
  await expectStored(phone, '"syncStatus":"synced"');

  const tablet = await openDevice(browser);
  const link = await resetPassword(tablet, email, newPassword);
  await tap(tablet, 'Voltar ao app');
  await openProjectList(tablet);
  await syncProjects(tablet);
  await expectProjects(tablet, ['Fazenda Modelo (exemplo)']);

  // The phone's session was opened with the old password. Being sent to the sign-in shows that it
  // ended, and the next two attempts show that only the new password counts.
  await phone.reload();
  await expect(phone.getByRole('heading', { name: 'Entrar no Velunor' })).toBeVisible();
  await signIn(phone, email, password);
  await expect(phone.getByText('E-mail ou senha incorretos')).toBeVisible();
  await signIn(phone, email, newPassword);
  await openProjectList(phone);
  await expectProjects(phone, ['Fazenda Modelo (exemplo)']);

  // Used a second time, the link must not change the password of whoever is signed in here.
  await phone.goto(link);
  await expect(phone.getByText('Link inválido ou expirado')).toBeVisible();
});

test('a link to somebody else’s account asks before it takes the place of the one that is open', async ({
  page,
  browser,
}) => {
  const other = await openDevice(browser);
  const stranger = await signUp(other);
  // Takes the stranger's session from the browser's storage and gives it the form of the tokens
  // that a confirmation link carries behind the #.
  const tokens = await other.evaluate(() => {
    const key = Object.keys(localStorage).find((name) => name.endsWith('-auth-token'))!;
    const { access_token, refresh_token } = JSON.parse(localStorage.getItem(key)!);
    return { access_token, refresh_token, expires_in: '3600', token_type: 'bearer', type: 'signup' };
  });
  await openProgram(page);
  const owner = await signUp(page);
  const followLink = async () => {
    // On the first screen the program takes back its steps in the history, which would lead away from the link.
    await page.waitForFunction(() => !history.state?.backPlace);
    // Going from / to /#… changes only the fragment, which browsers handle without loading the
    // page. The detour by an empty page makes the program start afresh and read the tokens.
    await page.goto('about:blank');
    await page.goto(`/#${new URLSearchParams(tokens)}`);
    await expect(page.getByRole('dialog')).toContainText(stranger);
  };
  await followLink();
  await tap(page, 'Continuar na minha conta');
  await tap(page, 'Abrir conta');
  await expect(page.getByText(owner)).toBeVisible();
  // The refusal must outlast a reload: had the stranger's tokens been stored anyway, they would
  // surface now.
  await page.reload();
  await expect(page.getByText('Minha Conta')).toBeVisible();

  await followLink();
  await tap(page, 'Entrar na outra conta');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await tap(page, 'Abrir conta');
  await expect(page.getByText(stranger)).toBeVisible();
});

test('an administrator blocks, unblocks and deletes an account that asked for it', async ({
  page: phone,
  browser,
}) => {
  await openProgram(phone);
  const email = await signUp(phone);
  const office = await openDevice(browser);
  // The administrator's account exists beforehand, so a mailed link is the way to a password that
  // the test knows.
  await resetPassword(office, adminEmail, 'marco-zero-1500');
  await tap(office, /Painel administrativo/);
  await tap(office, 'Contas', true);
  await office.getByRole('searchbox').fill(email);
  const card = office.getByRole('article').filter({ hasText: email });
  // Waits for the message of success, so that the phone isn't reloaded before the server has
  // carried out the action. The exact name matters: "Desbloquear" also contains "bloquear".
  const act = async (action: string, outcome: string) => {
    await card.getByRole('button', { name: action, exact: true }).click();
    await tap(office, 'Confirmar');
    await expect(office.getByText(outcome)).toBeVisible();
  };

  await act('Bloquear', 'Conta bloqueada.');
  await phone.reload();
  await expect(phone.getByText('Conta temporariamente bloqueada')).toBeVisible();
  await expect(phone.getByRole('alert')).toContainText('Sua conta está bloqueada');
  await expect(phone.getByRole('button', { name: 'Novo Projeto', exact: true })).toHaveCount(0);
  await act('Desbloquear', 'Conta desbloqueada.');
  // The phone gets back in by asking for its status again, without a reload or a new sign-in.
  await tap(phone, 'Atualizar status');
  await tap(phone, 'Abrir conta');

  await tap(phone, 'Solicitar exclusão de conta');
  const request = await phone
    .getByRole('link', { name: 'Enviar solicitação por e-mail' })
    .getAttribute('href');
  // The link's address is percent-encoded, so it is decoded before the search. A link without an
  // address becomes an empty text and fails here.
  expect(decodeURIComponent(request ?? '')).toContain(`E-mail da conta: ${email}`);
  await act('Excluir conta', 'Conta excluída definitivamente.');
  await phone.reload();
  await signIn(phone, email);
  // A deleted account gets the same answer as a wrong password, so the message doesn't tell
  // whether the address was ever known.
  await expect(phone.getByText('E-mail ou senha incorretos')).toBeVisible();
});

test('who is signed out meets the sign-in, and at no moment a button under it', async ({ page }) => {
  // Runs before the page's own scripts and watches each change to the tree, since a button that
  // shows only for a moment would be gone before an ordinary check. The class stays on the html
  // element as a record. Buttons inside an inert part don't count, as they can't be pressed.
  await page.addInitScript(() => {
    new MutationObserver(() => {
      const buttons = [...document.querySelectorAll('button')];
      const isOpen = buttons.some(
        (button) => button.textContent === 'Novo Projeto' && !button.closest('[inert]'),
      );
      if (isOpen) document.documentElement.classList.add('open');
    }).observe(document, { childList: true, subtree: true });
  });
  await openProgram(page);
  // Waits until the sign-in stands; checked earlier, the absence of the class would prove nothing.
  await expect(page.getByRole('button', { name: 'Criar conta grátis' })).toBeVisible();
  await expect(page.locator('html.open')).toHaveCount(0);
});

test('the privacy policy can be read before anything is typed, and names who answers for it', async ({
  page,
}) => {
  await openProgram(page);
  await tap(page, 'Criar conta grátis');
  // The wait begins before the click, or the new window could open unnoticed.
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'Política de Privacidade' }).click();
  const policy = await opened;
  await expect(policy.getByText('Responsável pelos dados:')).toContainText('suporte@velunor.example');
  await expect(policy.locator('body')).not.toContainText('%');
});
