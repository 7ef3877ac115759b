import { useState } from 'react';
import type { CompanyInfo } from '../core/records';
import { downscaleImage, prepareLetterhead } from '../platform/companyPictures';
import { clearProfileSignature, saveProfileSignature } from '../project/signature';
import { Button } from '../ui/Button';
import { SignaturePad } from '../ui/SignaturePad';
import { ImagePickerRow } from './ImagePickerRow';
import { pickCompanyImage } from './pickCompanyImage';
import styles from './SignatureStampSection.module.css';
import { useCompanyEditor } from './useCompanyEditor';

const acceptedImages = 'image/png,image/jpeg,image/webp';

const imageRows = [
  {
    field: 'assinaturaDataUrl',
    label: 'Assinatura visual do RT',
    hint: 'Desenhe na tela ou envie uma imagem PNG com fundo transparente. Sujeita à conferência.',
  },
  {
    field: 'carimboDataUrl',
    label: 'Carimbo (opcional)',
    hint: 'Imagem do carimbo profissional. Aparece junto ao bloco de assinatura.',
  },
  {
    field: 'timbreA4DataUrl',
    label: 'Timbre A4 (opcional)',
    hint: 'Imagem de fundo A4 pronta (papel timbrado). Usada como plano de fundo da página.',
  },
] as const;

type ImageField = (typeof imageRows)[number]['field'];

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
  const pick = async (field: ImageField) => {
    const prepare = field === 'timbreA4DataUrl' ? prepareLetterhead : downscaleImage;
    const image = await pickCompanyImage(acceptedImages, prepare);
    if (!image) return;
    change({ [field]: image });
    if (field === 'assinaturaDataUrl') saveProfileSignature(image);
  };
  const remove = (field: ImageField) => {
    change({ [field]: '' });
    if (field === 'assinaturaDataUrl') clearProfileSignature();
  };
  return (
    <>
      <p className={styles.intro}>
        Assinatura <strong>visual</strong> do responsável técnico (sujeita à conferência) e elementos do
        timbre. Não é uma assinatura digital certificada (assinatura eletrônica gov.br ou ICP-Brasil); essa é
        aplicada ao PDF em uma plataforma externa.
      </p>
      {imageRows.map(({ field, label, hint }) => (
        <ImagePickerRow
          key={field}
          label={label}
          hint={hint}
          image={companyInfo[field]}
          onPick={() => pick(field)}
          onRemove={() => remove(field)}
          extra={
            field === 'assinaturaDataUrl' && <Button onClick={() => setDrawing(true)}>✍️ Desenhar</Button>
          }
        />
      ))}
      <SignaturePad
        open={isDrawing}
        signerName={signerName}
        onCancel={() => setDrawing(false)}
        onSave={(image, target) => {
          change({ assinaturaDataUrl: image });
          if (target === 'profile') saveProfileSignature(image);
          setDrawing(false);
        }}
      />
    </>
  );
}
