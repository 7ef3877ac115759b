/*
 * Edits the company's name, its logo and the two switches that govern the logo in documents. The
 * component holds no state: values come from companyInfo, and each edit goes as a partial change
 * through the editor hook towards onCompanyChange. Fields appear in steps, since the logo switch
 * needs a logo, and the switch for showing the name beside it needs a logo in use and a name.
 */
import type { CompanyInfo } from '../core/records';
import { downscaleImage } from '../platform/companyPictures';
import { CheckField } from '../ui/Field';
import styles from './CompanyIdentitySection.module.css';
import { LabeledInput } from './FormSection';
import { ImagePickerRow } from './ImagePickerRow';
import { pickCompanyImage } from './pickCompanyImage';
import { useCompanyEditor } from './useCompanyEditor';

/**
 * Passed to the picker as its list of accepted types: three raster formats and SVG.
 */
const acceptedLogos = 'image/png,image/jpeg,image/svg+xml,image/webp';

interface CompanyIdentitySectionProps {
  companyInfo: CompanyInfo;
  onCompanyChange: (company: CompanyInfo) => void;
}

/** Whose name and logo the documents carry. */
export function CompanyIdentitySection({ companyInfo, onCompanyChange }: CompanyIdentitySectionProps) {
  const change = useCompanyEditor(companyInfo, onCompanyChange);
  const { nomeEmpresa, logoDataUrl, usarLogoNosDocumentos, mostrarNomeComLogo } = companyInfo;
  // Waits for the user's choice; without an image nothing is changed, so a former logo and its
  // switch stay as they were.
  const pickLogo = async () => {
    const image = await pickCompanyImage(acceptedLogos, downscaleImage);
    // Image and switch go in one change, so a new logo is in use at once, even if the former one
    // was switched off. Removing does the reverse, clearing both together, and leaves
    // mostrarNomeComLogo untouched.
    if (image) change({ logoDataUrl: image, usarLogoNosDocumentos: true });
  };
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
