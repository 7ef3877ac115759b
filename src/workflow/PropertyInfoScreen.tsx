/*
 * Renders one wizard step as a controlled form: values come in as props, and an edit goes out as a
 * whole new record that the caller has to pass back in. Property data leaves through onChange and
 * company data through onCompanyChange, so the two records stay apart. One check of the required
 * fields steers the hint, the label and the lock of the main button. The company part merges its
 * edits through useCompanyEditor, because a picked logo arrives some time after the tap that asked
 * for it.
 */
import { formatTodayLong } from '../core/dates';
import { spacedRegistrationLabels } from '../core/format/registrationLabels';
import { formatDeclaredArea } from '../core/memorial/declaredArea';
import { hasRequiredInfo } from '../core/memorial/propertyInfo';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import { downscaleImage } from '../platform/pictures/companyPictures';
import { Button } from '../ui/Button';
import { CheckField, SelectField } from '../ui/fields/Field';
import { useStateEntry } from '../ui/hooks/useStateEntry';
import { WizardScreen } from '../ui/WizardScreen';
import { FormSection, LabeledInput } from './FormSection';
import { ImagePickerRow } from './ImagePickerRow';
import styles from './PropertyInfoScreen.module.css';
import { pickCompanyImage } from './pickCompanyImage';
import { SignatureStampSection } from './SignatureStampSection';
import { useCompanyEditor } from './useCompanyEditor';

/**
 * These texts are both what the user reads and what is stored in tipoServico. Rewording one leaves
 * projects that hold the old text with a value that matches no option.
 */
export const serviceTypes: readonly string[] = [
  'Levantamento Topográfico',
  'Georreferenciamento Rural (INCRA)',
  'Retificação de Área',
  'Usucapião',
  'Desmembramento',
  'Remembramento',
  'Licença Ambiental',
  'Outro',
];

/**
 * The entry with the empty value is the one shown while no service is chosen, because field()
 * turns a missing value into ''.
 */
const serviceOptions = [
  { value: '', label: 'Selecione...' },
  ...serviceTypes.map((type) => ({ value: type, label: type })),
];

interface PropertyInfoScreenProps {
  info: PropertyInfo;
  /** Of the perimeter. */
  measuredAreaM2: number;
  /**
   * Receives the complete record with one field replaced, not just the changed field.
   */
  onChange: (info: PropertyInfo) => void;
  companyInfo: CompanyInfo;
  onCompanyChange: (company: CompanyInfo) => void;
  onNext: () => void;
  /** Where the main button leads, if not on to the neighbours. */
  nextLabel?: string;
  onBack: () => void;
}

/** What the documents say about property, owner, technician and company. */
export function PropertyInfoScreen({
  info,
  measuredAreaM2,
  onChange,
  companyInfo,
  onCompanyChange,
  onNext,
  nextLabel = 'Adicionar Confrontantes →',
  onBack,
}: PropertyInfoScreenProps) {
  // Decides the hint, the button's label and whether the button can be pressed, so the three can't
  // contradict each other.
  const isComplete = hasRequiredInfo(info);
  // Builds the props that tie an input to one key of info. With field('matricula'), typing "123"
  // calls onChange({ ...info, matricula: '123' }). The fallback to '' keeps the input controlled
  // when a record lacks the key; React would otherwise treat it as uncontrolled until the first
  // edit.
  const field = (name: keyof PropertyInfo) => ({
    // By it other screens lead to a field.
    id: name,
    value: info[name] ?? '',
    onChange: (text: string) => onChange({ ...info, [name]: text }),
  });
  // The state has its own entry because a hook edits its text, and hooks must run in the same
  // order on each render, so it is called here and not inside field(). The id follows the same
  // rule as the other fields: it equals the key in info.
  const stateEntry = {
    id: 'uf',
    ...useStateEntry(info.uf, (uf) => onChange({ ...info, uf })),
  };
  return (
    <WizardScreen
      title="Dados do Imóvel"
      subtitle="Informações para o memorial descritivo"
      onBack={onBack}
      footer={
        <>
          {!isComplete && (
            <p className={styles.hint}>Preencha Nome do Imóvel, Proprietário e Município (*)</p>
          )}
          <Button variant="primary" block disabled={!isComplete} onClick={onNext}>
            {isComplete ? nextLabel : 'Preencha os campos obrigatórios *'}
          </Button>
        </>
      }
    >
      <FormSection title="Imóvel">
        <LabeledInput
          label="Nome do Imóvel"
          placeholder="Ex: Fazenda Boa Vista"
          required
          {...field('nomeImovel')}
        />
        <LabeledInput label="Matrícula" placeholder="Nº da matrícula no CRI" {...field('matricula')} />
        <LabeledInput
          label="Área Declarada (m² ou ha)"
          placeholder="Opcional"
          hint={explainDeclaredArea(info.areaDeclared, measuredAreaM2)}
          {...field('areaDeclared')}
        />
      </FormSection>
      <FormSection title="Proprietário">
        <LabeledInput label="Nome" placeholder="Nome completo" required {...field('proprietario')} />
        <LabeledInput label="CPF / CNPJ" placeholder="000.000.000-00" {...field('cpfCnpj')} />
      </FormSection>
      <FormSection title="Localização">
        <div className={styles.place}>
          <LabeledInput label="Município" placeholder="Nome do município" required {...field('municipio')} />
          <LabeledInput label="UF" placeholder="GO" autoCapitalize="characters" {...stateEntry} />
        </div>
        <LabeledInput label="Comarca" placeholder="Nome da comarca" {...field('comarca')} />
      </FormSection>
      <FormSection title="Serviço">
        <SelectField label="Tipo de Serviço" options={serviceOptions} {...field('tipoServico')} />
      </FormSection>
      <FormSection title="Responsável Técnico">
        <LabeledInput label="Nome do Técnico" placeholder="Engenheiro / Topógrafo" {...field('tecnico')} />
        <LabeledInput
          label={spacedRegistrationLabels.crea}
          placeholder="Nº do CREA ou CFT"
          {...field('crea')}
        />
        <LabeledInput label={spacedRegistrationLabels.art} placeholder="Nº da ART ou TRT" {...field('art')} />
      </FormSection>
      <FormSection title="Laudo">
        <LabeledInput label="Local do Laudo" placeholder="Ex: Goiânia" {...field('localLaudo')} />
        <LabeledInput label="Data do Laudo" placeholder={formatTodayLong()} {...field('dataLaudo')} />
      </FormSection>
      <FormSection title="Identidade da Empresa">
        <CompanyIdentitySection companyInfo={companyInfo} onCompanyChange={onCompanyChange} />
      </FormSection>
      <FormSection title="Assinatura e Timbre do RT">
        <SignatureStampSection
          companyInfo={companyInfo}
          onCompanyChange={onCompanyChange}
          signerName={info.tecnico}
        />
      </FormSection>
    </WizardScreen>
  );
}

/** How the documents will print it, where that isn't what stands in the field. */
function explainDeclaredArea(typed: string, measuredM2: number): string | undefined {
  // The formatter gets the measured area as well as the typed text, so the hint can change when
  // the perimeter does, even if nobody touches the field.
  const printed = formatDeclaredArea(typed, measuredM2);
  // Blanks around the typed text are no difference worth a hint: if " 12 ha " is printed as "12
  // ha", nothing is shown.
  if (printed === typed.trim()) return undefined;
  // Any letter from a to z counts as a unit. "12,5 ha" and "300 m²" contain one, so no advice
  // follows; a bare "12,5" has none, and the user is told how to name another unit.
  const isUnitGuessed = !/[a-z]/i.test(typed);
  const advice = isUnitGuessed ? ' Se for outra a unidade, escreva-a depois do número.' : '';
  return `Nos documentos: ${printed}.${advice}`;
}

/**
 * Wider than the list for signature and stamp: a logo may also be an SVG.
 */
const acceptedLogos = 'image/png,image/jpeg,image/svg+xml,image/webp';

interface CompanyIdentitySectionProps {
  companyInfo: CompanyInfo;
  onCompanyChange: (company: CompanyInfo) => void;
}

/** Whose name and logo the documents carry. */
export function CompanyIdentitySection({ companyInfo, onCompanyChange }: CompanyIdentitySectionProps) {
  // Merges the given fields into the newest company record, not into the one of this render, so a
  // name typed while a logo is being read survives.
  const change = useCompanyEditor(companyInfo, onCompanyChange);
  const { nomeEmpresa, logoDataUrl, usarLogoNosDocumentos, mostrarNomeComLogo } = companyInfo;
  // The image is null when the user cancels, when the file can't be read or when the account has
  // changed meanwhile; the former logo then stays. A new logo is switched on in the same change,
  // even if the user had switched the previous one off.
  const pickLogo = async () => {
    const image = await pickCompanyImage(acceptedLogos, downscaleImage);
    if (image) change({ logoDataUrl: image, usarLogoNosDocumentos: true });
  };
  // The options appear step by step: using the logo needs a logo, and showing the name beside it
  // needs a logo in use and a name. Hiding the second box doesn't reset mostrarNomeComLogo, so the
  // earlier choice is back when the conditions hold again. Removing the logo clears the image and
  // its use together.
  return (
    <>
      <p className={styles.note}>Substitui a marca nos documentos exportados (planta, memorial, PDF).</p>
      <LabeledInput
        label="Nome da empresa (opcional)"
        value={nomeEmpresa}
        onChange={(text) => change({ nomeEmpresa: text })}
        placeholder="Ex: Horizonte Topografia"
      />
      <ImagePickerRow
        label="Logo (opcional)"
        image={logoDataUrl}
        pickLabels={['Enviar logo', 'Trocar logo']}
        onPick={pickLogo}
        onRemove={() => change({ logoDataUrl: '', usarLogoNosDocumentos: false })}
      />
      {logoDataUrl && (
        <CheckField
          label="Usar logo nos documentos"
          checked={usarLogoNosDocumentos}
          onChange={(isUsed) => change({ usarLogoNosDocumentos: isUsed })}
        />
      )}
      {logoDataUrl && usarLogoNosDocumentos && nomeEmpresa && (
        <CheckField
          label="Mostrar nome junto com a logo"
          checked={mostrarNomeComLogo}
          onChange={(isShown) => change({ mostrarNomeComLogo: isShown })}
        />
      )}
    </>
  );
}
