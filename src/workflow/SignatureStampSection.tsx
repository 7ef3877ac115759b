/*
 * Shows a row for each image in a table and writes the picked or removed image into the matching
 * company field. The signature differs from the others: it can also be drawn on a pad, and it may
 * be kept in the technician's profile besides the company record. Changes go through
 * useCompanyEditor, so an image that is ready late doesn't undo edits made in the meantime.
 */
import { useState } from 'react';
import type { CompanyInfo } from '../core/records';
import { downscaleImage, prepareLetterhead } from '../platform/pictures/companyPictures';
import { clearProfileSignature, saveProfileSignature } from '../project/signature';
import { Button } from '../ui/Button';
import { SignaturePad } from '../ui/fields/SignaturePad';
import { ImagePickerRow } from './ImagePickerRow';
import { pickCompanyImage } from './pickCompanyImage';
import styles from './SignatureStampSection.module.css';
import { useCompanyEditor } from './useCompanyEditor';

const acceptedImages = 'image/png,image/jpeg,image/webp';

interface ImageRow {
  /**
   * Names the company field that is read, written and used as React's key for the row, so no two
   * rows may share one.
   */
  field: 'assinaturaDataUrl' | 'carimboDataUrl' | 'timbreA4DataUrl';
  label: string;
  hint: string;
  prepare: typeof downscaleImage;
  /** Whether the image belongs to the technician's profile as well, and can be drawn. */
  isSignature?: true;
}

/**
 * The rows appear in this order.
 */
const imageRows: readonly ImageRow[] = [
  {
    field: 'assinaturaDataUrl',
    label: 'Assinatura visual do RT',
    hint: 'Desenhe na tela ou envie uma imagem PNG com fundo transparente. Sujeita à conferência.',
    prepare: downscaleImage,
    isSignature: true,
  },
  {
    field: 'carimboDataUrl',
    label: 'Carimbo (opcional)',
    hint: 'Imagem do carimbo profissional. Aparece junto ao bloco de assinatura.',
    prepare: downscaleImage,
  },
  {
    field: 'timbreA4DataUrl',
    label: 'Timbre A4 (opcional)',
    hint: 'Imagem de fundo A4 pronta (papel timbrado). Usada como plano de fundo da página.',
    prepare: prepareLetterhead,
  },
];

interface SignatureStampSectionProps {
  companyInfo: CompanyInfo;
  onCompanyChange: (company: CompanyInfo) => void;
  signerName: string;
}

/** The technician's visual signature, stamp and letterhead. */
export function SignatureStampSection({
  companyInfo,
  onCompanyChange,
  signerName,
}: SignatureStampSectionProps) {
  const [isDrawing, setDrawing] = useState(false);
  const change = useCompanyEditor(companyInfo, onCompanyChange);
  // Waits for the user's choice and for the preparation that the row asks for, which is a
  // different one for the letterhead.
  const pick = async ({ field, prepare, isSignature }: ImageRow) => {
    const image = await pickCompanyImage(acceptedImages, prepare);
    // No image means that nothing changes: neither the former picture nor the profile is touched.
    if (!image) return;
    change({ [field]: image });
    if (isSignature) saveProfileSignature(image);
  };
  // An empty text stands for "no image". Removing the signature also clears the copy in the
  // profile, even if the removed one had been drawn without saving it there.
  const remove = ({ field, isSignature }: ImageRow) => {
    change({ [field]: '' });
    if (isSignature) clearProfileSignature();
  };
  return (
    <>
      <p className={styles.intro}>
        Assinatura <strong>visual</strong> do responsável técnico (sujeita à conferência) e elementos do
        timbre. Não é uma assinatura digital certificada (assinatura eletrônica gov.br ou ICP-Brasil); essa é
        aplicada ao PDF em uma plataforma externa.
      </p>
      {imageRows.map((row) => (
        <ImagePickerRow
          key={row.field}
          label={row.label}
          hint={row.hint}
          image={companyInfo[row.field]}
          onPick={() => pick(row)}
          onRemove={() => remove(row)}
          extra={row.isSignature && <Button onClick={() => setDrawing(true)}>✍️ Desenhar</Button>}
        />
      ))}
      <SignaturePad
        open={isDrawing}
        signerName={signerName}
        onCancel={() => setDrawing(false)}
        onSave={(image, target) => {
          // A drawn signature skips the file picker and its preparation. It goes into the company
          // record in any case, but into the profile only when the user chose that target, whereas
          // an uploaded one goes into both.
          change({ assinaturaDataUrl: image });
          if (target === 'profile') saveProfileSignature(image);
          setDrawing(false);
        }}
      />
    </>
  );
}
