/** A collector's report of a closed farm perimeter, with figures that the journey can check on its own. */
export interface ReportPoint {
  name: string;
  e: number;
  n: number;
  h: number;
}

/**
 * The corners go once around the centre, clockwise from due east. The radius stays between 760 and
 * 1,040 m, which makes the sides uneven without letting them cross. Index 0 has angle 0 and radius
 * 900, hence E 422400, N 8449800 and h 410. A count of zero gives an empty list.
 */
export function farmRing(count: number): ReportPoint[] {
  return Array.from({ length: count }, (_, index) => {
    const angle = (-2 * Math.PI * index) / count;
    const radius = 900 + 140 * Math.sin(index * 1.7);
    // Rounded to the millimetre before they are returned, so the caller compares with the very
    // figures that the report prints.
    const metres = (value: number) => Math.round(value * 1000) / 1000;
    return {
      name: `M-${String(index + 1).padStart(2, '0')}`,
      e: metres(421_500 + radius * Math.cos(angle)),
      n: metres(8_449_800 + radius * Math.sin(angle)),
      h: metres(400 + 10 * Math.cos(angle)),
    };
  });
}

export function collectorReport(points: ReportPoint[]): string {
  // Each point takes three rows: its coordinates with the time, its solution and base, and its
  // precision.
  const rows = points.map(
    ({ name, e, n, h }) => `
<tr><td>${name}</td><td>${e}</td><td>${n}</td><td>${h}</td><td>Data</td><td>2026-11-17</td><td>Tempo</td><td>08:00:30</td></tr>
<tr><td>Solução</td><td>Fixo</td><td>Base Nome</td><td>BASE-1</td></tr>
<tr><td>PDOP</td><td>1.2</td><td>HRMS</td><td>0.011</td><td>VRMS</td><td>0.020</td></tr>`,
  );
  return `<html><head><title>Relatório</title></head><body>
<font size="4">Projeto</font>
<table border="1">
<tr><td>Nome do Projeto</td><td>Gleba Água Boa</td><td>Unidade de distância</td><td>m</td></tr>
<tr><td>Versão LandStar 8</td><td>8.1.0</td><td>Operador</td><td>José Antônio</td></tr>
</table>
<font size="4">Sistema de Coordenadas</font>
<div><table border="1">
<tr><td>Elipsóide</td><td>GRS80</td></tr>
<tr><td>Nome</td><td>SIRGAS 2000 / UTM zone 22S</td></tr>
</table></div>
<font size="4">Levantamento</font>
<table border="1">
<tr><td>Nome</td><td>E</td><td>N</td><td>Elevação</td><td></td><td></td></tr>${rows.join('')}
</table>
</body></html>`;
}
