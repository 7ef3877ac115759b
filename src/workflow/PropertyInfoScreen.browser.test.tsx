/*
 * Runs the property form in a real browser, with a host that keeps the property and company
 * records in state and passes each change back as props. Tests act on the page and then read the
 * newest records through the function that openForm returns. Helpers do what plain clicks can't:
 * they make image files, hand them to the file picker, draw by touch and look for ink in the saved
 * picture. The signature is also kept in a profile outside the records, so both places are
 * checked.
 */
import '../ui/tokens.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import { type CompanyInfo, emptyCompanyInfo, type PropertyInfo } from '../core/records';
import { setUserScope } from '../platform/store/userScope';
import { loadProfileSignature, saveProfileSignature } from '../project/signature';
import { PropertyInfoScreen } from './PropertyInfoScreen';
import { TestHost } from './screenHost.testkit';

// One test switches to another account and several save a signature; neither may reach the next
// test.
beforeEach(() => setUserScope(null));
afterEach(() => localStorage.clear());

interface Records {
  info: PropertyInfo;
  company: CompanyInfo;
}

async function openForm(info: Partial<PropertyInfo> = {}, company: Partial<CompanyInfo> = {}) {
  const initial: Records = {
    info: { ...emptyPropertyInfo, ...info },
    company: { ...emptyCompanyInfo, ...company },
  };
  // Set anew on each render. The caller gets a function, because a value returned once would stay
  // the initial one.
  let latest = initial;
  await render(
    <TestHost initial={initial}>
      {(records, setRecords) => {
        latest = records;
        return (
          <PropertyInfoScreen
            info={records.info}
            measuredAreaM2={1_206_600}
            onChange={(next) => setRecords({ ...records, info: next })}
            companyInfo={records.company}
            onCompanyChange={(next) => setRecords({ ...records, company: next })}
            onNext={() => {}}
            onBack={() => {}}
          />
        );
      }}
    </TestHost>,
  );
  return () => latest;
}

const imageRow = (label: string) => page.getByRole('group', { name: label });

async function drawImage(width: number, height: number, type: string): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  // Fills the left half in black and leaves the right half transparent.
  canvas.getContext('2d')!.fillRect(0, 0, width / 2, height);
  return new File([await canvas.convertToBlob({ type })], 'imagem', { type });
}

/** Without a moment in between: a browser that nobody watches closes its file picker at once. */
function pick(label: string, file: File) {
  // The click makes the screen open its picker, and the input is looked up only after that.
  (imageRow(label).getByRole('button').first().element() as HTMLElement).click();
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
  // A FileList can't be constructed, so it is taken from a DataTransfer.
  const list = new DataTransfer();
  list.items.add(file);
  input.files = list.files;
  // Setting files from code fires no event, so the change has to be reported by hand.
  input.dispatchEvent(new Event('change'));
}

test('beside a declared area without a unit stands the one that the documents will print', async () => {
  // The measured area is 120.66 ha, of the same order as the bare 110, which the note shows in
  // hectares.
  await openForm({ areaDeclared: '110' });
  await expect.element(page.getByText('Nos documentos: 110 ha. Se for outra a unidade')).toBeInTheDocument();
  await userEvent.fill(page.getByLabelText('Área Declarada (m² ou ha)'), '12.5 ha');
  // With exact, the test fails if the doubt about the unit still follows once a unit is typed.
  await expect.element(page.getByText('Nos documentos: 12,5 ha.', { exact: true })).toBeInTheDocument();
  await userEvent.fill(page.getByLabelText('Área Declarada (m² ou ha)'), '110 m²');
  await expect.element(page.getByText('Nos documentos:')).not.toBeInTheDocument();
});

test('name, owner and municipality are enough to go on', async () => {
  // The owner of two spaces counts as empty: with the municipality filled in, the button still
  // stays disabled.
  const latest = await openForm({ nomeImovel: 'Boa Vista', proprietario: '  ', tituloTecnico: 'Agrimensor' });
  await userEvent.fill(page.getByLabelText('Município'), 'Goiás ');
  await expect
    .element(page.getByRole('button', { name: 'Preencha os campos obrigatórios *' }))
    .toBeDisabled();
  await userEvent.fill(page.getByPlaceholder('Nome completo'), 'Ana');
  await expect.element(page.getByRole('button', { name: 'Adicionar Confrontantes →' })).toBeEnabled();

  await userEvent.type(page.getByLabelText('UF'), 'goi');
  await page.getByLabelText('Tipo de Serviço').selectOptions('Usucapião');
  // The record keeps the space after "Goiás", as a name of several words needs it while it is
  // typed. The title given at the start shows that edits leave the other fields alone.
  expect(latest().info).toMatchObject({
    proprietario: 'Ana',
    municipio: 'Goiás ',
    uf: 'GO',
    tipoServico: 'Usucapião',
    tituloTecnico: 'Agrimensor',
  });
});

test('a state may be typed by its name', async () => {
  const latest = await openForm();
  const field = page.getByLabelText('UF');
  for (const [typed, uf] of [
    ['Pará', 'PA'],
    ['Paraná', 'PR'],
    ['mato grosso do sul', 'MS'],
    ['sp', 'SP'],
  ] as const) {
    await userEvent.clear(field);
    // Typed letter by letter, "Paraná" begins like "Pará", so an early match must give way to a
    // later one. "mato grosso do sul" shows that the code isn't just the first two letters.
    await userEvent.type(field, typed);
    expect(latest().info.uf).toBe(uf);
    // The record has the code while the name is typed; the field itself shows it after it is left.
    await userEvent.tab();
    await expect.element(field).toHaveValue(uf);
  }
});

test('a logo is used once it is there, and its name only when the company has one', async () => {
  // The wish to show the name is set from the start, yet its box appears only once there is a name
  // as well.
  const latest = await openForm({}, { mostrarNomeComLogo: true, primaryColor: '#123456' });
  const useLogo = page.getByLabelText('Usar logo nos documentos');
  const showName = page.getByLabelText('Mostrar nome junto com a logo');
  pick(
    'Logo (opcional)',
    new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], 'l.svg', { type: 'image/svg+xml' }),
  );
  await expect.element(useLogo).toBeChecked();
  await expect.element(showName).not.toBeInTheDocument();
  await userEvent.fill(page.getByLabelText('Nome da empresa (opcional)'), 'Horizonte');
  await expect.element(showName).toBeChecked();
  expect(latest().company).toMatchObject({ usarLogoNosDocumentos: true, primaryColor: '#123456' });
  // The SVG that was picked is stored as a PNG.
  expect(latest().company.logoDataUrl).toMatch(/^data:image\/png/);

  await imageRow('Logo (opcional)').getByRole('button', { name: 'Remover' }).click();
  await expect.element(useLogo).not.toBeInTheDocument();
  // Removing the logo also clears its use, so the documents aren't told to print an image that is
  // gone.
  expect(latest().company).toMatchObject({ logoDataUrl: '', usarLogoNosDocumentos: false });
});

test('a picked signature also becomes the one of the profile, a stamp does not', async () => {
  const latest = await openForm();
  pick('Carimbo (opcional)', await drawImage(200, 200, 'image/webp'));
  await expect.poll(() => latest().company.carimboDataUrl).toMatch(/^data:image\/png/);
  // Checked before the signature is picked, as afterwards the profile would be filled anyway.
  expect(loadProfileSignature()).toBeUndefined();
  pick('Assinatura visual do RT', await drawImage(30, 10, 'image/png'));
  await expect.poll(() => latest().company.assinaturaDataUrl).toMatch(/^data:image\/png/);
  expect(loadProfileSignature()).toBe(latest().company.assinaturaDataUrl);
  // The second pick replaced the company record and must have carried the stamp along.
  expect(latest().company.carimboDataUrl).not.toBe('');

  await imageRow('Assinatura visual do RT').getByRole('button', { name: 'Remover' }).click();
  expect(latest().company.assinaturaDataUrl).toBe('');
  expect(loadProfileSignature()).toBeUndefined();
});

const onePixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

test('an image that is still being read neither undoes typing nor reaches another account', async () => {
  const latest = await openForm();
  // Reading now never ends by itself, which leaves the test free to act before it does.
  const readAsDataURL = vi.spyOn(FileReader.prototype, 'readAsDataURL').mockImplementation(() => {});
  const finishReading = () => {
    // The mock notes the object of each call, so the last one is the reader of the latest pick.
    const reader = readAsDataURL.mock.contexts.at(-1) as FileReader;
    // The result is a getter without a setter, so a plain assignment wouldn't do; a property on
    // the reader itself covers it.
    Object.defineProperty(reader, 'result', { value: onePixel });
    reader.dispatchEvent(new ProgressEvent('load'));
  };
  pick('Logo (opcional)', new File(['a'], 'a.png'));
  await userEvent.fill(page.getByLabelText('Nome da empresa (opcional)'), 'Horizonte');
  finishReading();
  await expect.poll(() => latest().company.logoDataUrl).not.toBe('');
  // A change replaces the company as a whole. Had the reader merged its image into the record from
  // before the typing, the name would be lost.
  expect(latest().company.nomeEmpresa).toBe('Horizonte');

  await imageRow('Logo (opcional)').getByRole('button', { name: 'Remover' }).click();
  pick('Logo (opcional)', new File(['b'], 'b.png'));
  // The account changes between the pick and the end of the reading.
  setUserScope('bruno');
  finishReading();
  // The logo is already empty, so polling for that would pass at once. The pause gives a late
  // image the time to show up.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(latest().company.logoDataUrl).toBe('');
  readAsDataURL.mockRestore();
});

/** Real touches, which would also scroll the page; in pixels of the element. */
async function drag(element: Element, points: readonly (readonly [x: number, y: number])[]) {
  const frame = window.frameElement!.getBoundingClientRect();
  const { left, top } = element.getBoundingClientRect();
  // The test page sits in a frame that may be shown scaled, while the touches count in pixels of
  // the outer page. At half size, with the frame at 100 and the element at 20, point 40 lands at
  // 100 + 60 * 0.5 = 130.
  const scale = frame.width / window.innerWidth;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: readonly [number, number]) =>
    cdp().send('Input.dispatchTouchEvent', {
      type,
      touchPoints: at
        ? [{ x: frame.left + (left + at[0]) * scale, y: frame.top + (top + at[1]) * scale }]
        : [],
    });
  await touch('touchStart', points[0]);
  // One after the other, so that the moves arrive in order. A list of one point makes no move and
  // is a tap.
  for (const point of points.slice(1)) await touch('touchMove', point);
  await touch('touchEnd');
}

/** Whether there is ink in the picture around a point of the drawing area. */
async function hasInk(dataUrl: string, x: number, y: number): Promise<boolean> {
  const picture = await createImageBitmap(await (await fetch(dataUrl)).blob());
  const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  // The picture has the pixels of the screen, not of the layout: at a ratio of 2, the point 40,
  // 100 is looked for from 76, 196 on.
  const { data } = context.getImageData((x - 2) * devicePixelRatio, (y - 2) * devicePixelRatio, 4, 4);
  // Each pixel has four bytes, the last its opacity. The ground is transparent, so an opaque pixel
  // is ink.
  return data.some((value, index) => index % 4 === 3 && value > 100);
}

test('a finger draws the signature while the page stays where it is', async () => {
  const latest = await openForm({ tecnico: 'Ana Lima' });
  // Something to lose, which shows below that saving for the document alone leaves the profile as
  // it was.
  saveProfileSignature('before');
  await page.getByRole('button', { name: 'Desenhar' }).click();
  await expect.element(page.getByText('Assinante: Ana Lima.')).toBeVisible();
  const save = page.getByRole('button', { name: 'Salvar neste documento' });
  await expect.element(save).toBeDisabled();

  const area = document.querySelector('canvas')!;
  const scrolled = window.scrollY;
  // Upwards and long enough to scroll the page if the drawing area let the touch through.
  await drag(area, [
    [40, 150],
    [40, 120],
    [40, 90],
    [40, 40],
  ]);
  // A tap without a move must leave a dot.
  await drag(area, [[120, 60]]);
  await drag(area, [
    [200, 150],
    [200, 40],
  ]);
  // Takes back only the last stroke, the one at x 200.
  await page.getByRole('button', { name: 'Desfazer' }).click();
  expect(window.scrollY).toBe(scrolled);
  await save.click();

  const image = latest().company.assinaturaDataUrl!;
  // In turn on the first stroke, on the dot, on the stroke taken back and where nothing was drawn.
  const places = [
    [40, 100],
    [120, 60],
    [200, 100],
    [80, 100],
  ] as const;
  expect(await Promise.all(places.map(([x, y]) => hasInk(image, x, y)))).toEqual([true, true, false, false]);
  expect(loadProfileSignature()).toBe('before');

  await page.getByRole('button', { name: 'Desenhar' }).click();
  await page.getByRole('button', { name: 'Salvar no perfil' }).click();
  // No stroke was added after reopening, so the area must have kept the drawing to give the very
  // same image.
  expect(loadProfileSignature()).toBe(image);
});
