/*
 * Lists the CONAB warehouses around a property, each as a link to a route in Google Maps. When
 * there is no answer it says that the register is not synchronised yet, instead of the advice to
 * try again that `Unavailable` gives.
 */
import { formatDecimal } from '../../../core/format/format';
import { shownWarehouses, type Warehouse, warehouseRadiusKm } from '../../sources/warehouses';
import { MutedNote, type SourceCardProps, SourceSection } from './DossierSection';
import styles from './dossier.module.css';

/**
 * The first `shownWarehouses` are taken in the order of the answer. The index in the key keeps two
 * warehouses of the same name apart.
 */
export function DossierWarehousesCard({ source }: SourceCardProps<Warehouse[]>) {
  return (
    <SourceSection
      icon="🏗"
      title={`Armazéns CONAB até ${warehouseRadiusKm} km`}
      accent="var(--blue-soft)"
      source={source}
      lines={2}
      missing={<MutedNote>Cadastro CONAB ainda não sincronizado.</MutedNote>}
    >
      {(warehouses) =>
        warehouses.length === 0 ? (
          <MutedNote>Nenhum armazém CONAB num raio de {warehouseRadiusKm} km.</MutedNote>
        ) : (
          <ul className={styles.links}>
            {warehouses.slice(0, shownWarehouses).map((warehouse, index) => (
              <li key={`${warehouse.nome} ${index}`}>
                <RouteLink warehouse={warehouse} />
              </li>
            ))}
          </ul>
        )
      }
    </SourceSection>
  );
}

/**
 * Google Maps expects the latitude first.
 */
const routeAddress = ({ lat, lon }: Warehouse) =>
  `https://www.google.com/maps/dir/?api=1&destination=${lat},${lon}`;

/**
 * Capacity is given in thousands of tonnes: 12500 reads as 12,5 mil t. One that is null or 0 is
 * left out altogether.
 */
function RouteLink({ warehouse }: { warehouse: Warehouse }) {
  const { nome, municipio, uf, capacidadeT, distanciaKm } = warehouse;
  return (
    <a href={routeAddress(warehouse)} target="_blank" rel="noopener noreferrer" className={styles.split}>
      <span>
        <strong>{nome}</strong>
        <span className={styles.muted}>
          {municipio}/{uf}
          {capacidadeT ? ` · ${formatDecimal(capacidadeT / 1000, 1)} mil t` : ''}
        </span>
      </span>
      <span className={styles.distance}>{formatDecimal(distanciaKm, 1)} km →</span>
    </a>
  );
}
