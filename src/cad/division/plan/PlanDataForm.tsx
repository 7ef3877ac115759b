/*
 * Asks for the title block of a subdivision plan and starts the making of its PDF. The hook holds
 * the known property data, and the form is open while there are both such data and a layer. What
 * is typed lies over the known data and is kept on the layer as its planInfo, so it returns when
 * the form is opened again. Submitting keeps the typed fields first and then hands the merged data
 * to onMake. From there makePlan can close the form, announce the work and say how it ended.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { formatTodayLong } from '../../../core/dates';
import type { CadEditorDrawing } from '../../../core/drawing/drawing';
import { spacedRegistrationLabels } from '../../../core/format/registrationLabels';
import type { PropertyInfo } from '../../../core/records';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { Button } from '../../../ui/Button';
import { TextField } from '../../../ui/fields/Field';
import { useBackGesture } from '../../../ui/hooks/useBackGesture';
import { useStateEntry } from '../../../ui/hooks/useStateEntry';
import type { SubdivisionLayer } from '../divisionRecords';
import { emptyPlanInfo, generateSubdivisionPlanPdf } from './divisionPlanPdf';
import styles from './PlanDataForm.module.css';

type PlanField = readonly [field: keyof PropertyInfo, label: string, placeholder: string];

/** Two that stand side by side, or one in a line of its own. */
const rows: readonly (readonly PlanField[])[] = [
  [['nomeImovel', 'Denominação do imóvel', 'Ex: Loteamento Boa Vista']],
  [['proprietario', 'Proprietário', 'Nome completo']],
  [
    ['cpfCnpj', 'CPF / CNPJ', '000.000.000-00'],
    ['matricula', 'Matrícula', 'Nº no CRI'],
  ],
  [
    ['municipio', 'Município', 'Nome do município'],
    ['uf', 'UF', 'PA'],
  ],
  [['comarca', 'Comarca', 'Nome da comarca']],
  [['tecnico', 'Responsável Técnico', 'Engenheiro / Topógrafo']],
  [
    ['crea', spacedRegistrationLabels.crea, 'Nº do conselho'],
    ['art', spacedRegistrationLabels.art, 'Nº da ART/TRT'],
  ],
  [
    ['localLaudo', 'Local do laudo', 'Ex: Anapu'],
    ['dataLaudo', 'Data do laudo', ''],
  ],
];

interface PlanDataFormProps {
  form: PlanForm;
  onMake: (info: PropertyInfo) => void;
}

/** The title block of the plan, over the whole map. */
export function PlanDataForm({ form, onMake }: PlanDataFormProps) {
  // Holds only fields that were changed, now or before, so newer project data still show through
  // wherever nothing was typed.
  const [typed, setTyped] = useState(form.typed);
  // A typed field wins even when empty: with a known owner "Ana" and typed { proprietario: '' },
  // the plan gets ''.
  const info = { ...form.known, ...typed };
  const change = (field: keyof PropertyInfo, text: string) =>
    setTyped((current) => ({ ...current, [field]: text }));
  // Its result is spread last onto the uf field, so what it returns takes precedence over the
  // plain value and onChange there.
  const stateEntry = useStateEntry(info.uf ?? '', (uf) => change('uf', uf));
  // Whenever a field is left, too.
  const keep = () => {
    // Compared by reference: each change makes a new object, so leaving a field without typing
    // stores nothing.
    if (typed && typed !== form.typed) form.keepTyped(typed);
  };
  const close = () => {
    // Has to come before closing, which drops the form and the text held in it.
    keep();
    form.close();
  };
  useBackGesture(close);
  return (
    <form
      className={styles.form}
      aria-label="Dados da planta"
      data-map-control
      onBlur={keep}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // Enter submits while the focus is still in the field, so no blur has kept the last text
        // yet.
        keep();
        onMake(info);
      }}
    >
      <header className={styles.header}>
        <div>
          <h2>Dados da planta</h2>
          <p>Preencha o selo antes de gerar o PDF</p>
        </div>
        <button type="button" aria-label="Fechar dados da planta" onClick={close}>
          <X size={18} aria-hidden />
        </button>
      </header>
      <div className={styles.fields}>
        {rows.map((fields) => (
          <div key={fields.join()} className={styles.row}>
            {fields.map(([field, label, placeholder]) => (
              <TextField
                key={field}
                label={label}
                placeholder={field === 'dataLaudo' ? formatTodayLong() : placeholder}
                value={info[field] ?? ''}
                onChange={(text) => change(field, text)}
                {...(field === 'uf' && stateEntry)}
              />
            ))}
          </div>
        ))}
      </div>
      <footer className={styles.footer}>
        <Button onClick={close}>Cancelar</Button>
        <Button variant="primary" type="submit">
          Gerar planta →
        </Button>
      </footer>
    </form>
  );
}

/** What is asked for the title block before the plan of the applied lots is made. */
export interface PlanForm {
  /** What projects say. */
  known: PropertyInfo;
  /** What was typed in its place when the plan was made before. */
  typed?: Partial<PropertyInfo>;
  keepTyped: (typed: Partial<PropertyInfo>) => void;
  close: () => void;
  makePlan: (info: PropertyInfo, drawing: CadEditorDrawing | undefined) => Promise<void>;
}

export interface PlanFormState {
  /** While it is open. */
  form?: PlanForm;
  open: (known: PropertyInfo | undefined) => void;
}

export function usePlanForm(
  layer: SubdivisionLayer | undefined,
  keepLayer: (layer: SubdivisionLayer) => void,
  say: (text: string) => void,
): PlanFormState {
  // Doubles as the open flag: undefined means closed.
  const [known, setKnown] = useState<PropertyInfo>();
  const close = () => setKnown(undefined);
  return {
    form: layer &&
      known && {
        known,
        typed: layer.planInfo,
        // Replaces the whole planInfo instead of merging; nothing typed earlier is lost because
        // the form starts from form.typed and passes all of it back.
        keepTyped: (typed) => keepLayer({ ...layer, planInfo: typed }),
        close,
        async makePlan(info, drawing) {
          close();
          say('Gerando planta (PDF)…');
          const outcome = await generateSubdivisionPlanPdf(layer, info, drawing);
          // No outcome means there is nothing to tell, as when the user cancels sharing.
          if (outcome) say(outcome);
        },
      },
    // Without a known property the form opens on empty data, since undefined would leave it
    // closed.
    open(info = emptyPlanInfo()) {
      recordToolUsage('satellite', 'land_division_planta_form', 'open', {
        label: 'Planta da subdivisao',
        metadata: { parcels: layer?.parcels.length ?? 0 },
      });
      setKnown(info);
    },
  };
}
