import { useState } from 'react';
import type { CompanyInfo } from '../core/records';
import { downscaleImage } from '../platform/photos';
import { Button } from '../ui/Button';
import { ImagePickerRow } from './ImagePickerRow';
import { SignaturePad } from './SignaturePad';
import styles from './SignatureStampSection.module.css';
import { clearProfileSignature, saveProfileSignature } from './signature';
import { useCompanyEditor } from './useCompanyEditor';

const acceptedImages = 'image/png,image/jpeg,image/webp';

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
  const { change, pickImage } = useCompanyEditor(companyInfo, onCompanyChange);
  return (
    <>
      <p className={styles.intro}>
        Assinatura <strong>visual</strong> do responsável técnico (sujeita à conferência) e elementos do
        timbre. Não é uma assinatura digital certificada (assinatura eletrônica do governo ou ICP-Brasil);
        essa é aplicada ao PDF em uma plataforma externa.
      </p>
      <ImagePickerRow
        label="Assinatura visual do RT"
        hint="Desenhe na tela ou envie uma imagem PNG com fundo transparente. Sujeita à conferência."
        image={companyInfo.assinaturaDataUrl}
        onPick={() =>
          pickImage(
            acceptedImages,
            (image) => {
              change({ assinaturaDataUrl: image });
              saveProfileSignature(image);
            },
            downscaleImage,
          )
        }
        onRemove={() => {
          change({ assinaturaDataUrl: '' });
          clearProfileSignature();
        }}
        extra={<Button onClick={() => setDrawing(true)}>✍️ Desenhar</Button>}
      />
      <ImagePickerRow
        label="Carimbo (opcional)"
        hint="Imagem do carimbo profissional. Aparece junto ao bloco de assinatura."
        image={companyInfo.carimboDataUrl}
        onPick={() => pickImage(acceptedImages, (image) => change({ carimboDataUrl: image }), downscaleImage)}
        onRemove={() => change({ carimboDataUrl: '' })}
      />
      <ImagePickerRow
        label="Timbre A4 (opcional)"
        hint="Imagem de fundo A4 pronta (papel timbrado). Usada como plano de fundo da página."
        image={companyInfo.timbreA4DataUrl}
        onPick={() =>
          pickImage(acceptedImages, (image) => change({ timbreA4DataUrl: image }), downscaleImage)
        }
        onRemove={() => change({ timbreA4DataUrl: '' })}
      />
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
