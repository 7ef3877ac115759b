import type { ReactNode } from 'react';
import { missingMark } from '../../core/format/formatText';
import { SearchField } from '../../ui/fields/Field';
import { Notice } from '../../ui/Notice';
import type { AdminAnswer } from './adminProcedures';
import styles from './adminWidgets.module.css';

/** The local date and time, or a dash when there is none. */
export function formatAdminDateTime(text: string | null | undefined): string {
  const time = new Date(text || Number.NaN);
  return Number.isNaN(time.getTime()) ? missingMark : time.toLocaleString('pt-BR');
}

export function AdminValueText({ value }: { value: string | null | undefined }) {
  return value ? <strong>{value}</strong> : missingMark;
}

interface AdminActionButtonProps {
  variant?: 'default' | 'accent' | 'danger';
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
}

export function AdminActionButton({ variant = 'default', ...rest }: AdminActionButtonProps) {
  const look = variant === 'default' ? styles.button : `${styles.button} ${styles[variant]}`;
  return <button type="button" className={look} {...rest} />;
}

interface AdminSearchInputProps {
  value: string;
  onChange: (value: string) => void;
  placeholder: string;
}

export function AdminSearchInput(props: AdminSearchInputProps) {
  return <SearchField label={props.placeholder} {...props} />;
}

/** What each tab is given. */
export interface AdminReading {
  /** Rises when all is to be read anew. */
  refreshCount: number;
  onRetry: () => void;
}

interface AdminReadFailureProps extends Pick<AdminReading, 'onRetry'> {
  answers: (AdminAnswer<unknown> | undefined)[];
}

/** Says that something could not be read, where an empty list would say that there is nothing. */
export function AdminReadFailure({ answers, onRetry }: AdminReadFailureProps) {
  const failure = answers.find((answer) => answer?.failure)?.failure;
  if (!failure) return null;
  return (
    <>
      <Notice tone="error">{failure}</Notice>
      <AdminActionButton onClick={onRetry}>Tentar de novo</AdminActionButton>
    </>
  );
}

/** A choice among a few; the chosen one stands out. */
export function AdminChip({
  isChosen = false,
  onClick,
  children,
}: {
  isChosen?: boolean;
  onClick: () => void;
  children: ReactNode;
}) {
  return (
    <button type="button" className={styles.chip} aria-pressed={isChosen} onClick={onClick}>
      {children}
    </button>
  );
}

/** A bar that stays visible for the smallest share. */
export function ShareBar({ value, largest }: { value: number; largest: number }) {
  const percent = Math.max(4, Math.round((100 * value) / Math.max(1, largest)));
  return (
    <div className={styles.bar}>
      <span style={{ width: `${percent}%` }} />
    </div>
  );
}
