import type { ReactNode } from 'react';
import { WizardScreen } from '../../ui/WizardScreen';

interface ImportFrameProps {
  subtitle: string;
  onBack?: () => void;
  footer?: ReactNode;
  children: ReactNode;
}

/** The header above every view of the import screen. */
export function ImportFrame(props: ImportFrameProps) {
  return <WizardScreen title="Importar Arquivo" {...props} />;
}
