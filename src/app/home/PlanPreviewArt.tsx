/**
 * Draws a fixed sample plan as an SVG with a title bar, a map sheet, a table of corners and a
 * stamp below. The one list of corners feeds the polygon, the numbered marks and the table rows,
 * so a corner added or moved here changes them together. Corners are in view box units and must
 * stay within the sheet, x 8 to 176 and y 25 to 128. Their order is both the outline's path and
 * the numbering from P1. The x value is the key of a mark, so no two corners may share it.
 */
const planVertices = [
  [34, 62],
  [72, 44],
  [122, 52],
  [146, 82],
  [104, 108],
  [48, 100],
] as const;

/** A miniature of the plan sheet, too small to be read: each row of its table has the same coordinates. */
export function PlanPreviewArt() {
  // Joining the pairs gives "34,62 72,44 …", the form that points expects. Labels are pushed away
  // from the middle of the figure: P1 at 34, 62 gets its text at 30, 58, ending there, while P4 at
  // 146, 82 gets it at 150, 90, starting there. Table rows are 14 units apart from y 50, so the
  // sixth stands at 120, just inside the frame that ends at 128; a seventh would land at 134, on
  // the stamp's upper edge.
  return (
    <svg
      width="100%"
      viewBox="0 0 280 165"
      role="img"
      aria-label="Prévia da planta topográfica"
      fontFamily="Arial, Liberation Sans, sans-serif"
    >
      <path d="M0 0h280v165H0z" fill="#f8fafc" />
      <path d="M0 0h280v18H0z" fill="#12305c" />
      <g fill="#fff" fontSize="6.5">
        <text x="8" y="12" fontWeight="700" fontSize="8">
          Velunor
        </text>
        <text x="144" y="11.6" textAnchor="middle" fontWeight="700">
          PLANTA TOPOGRÁFICA GEORREFERENCIADA
        </text>
        <text x="272" y="11.6" textAnchor="end">
          Fl. 01
        </text>
      </g>
      <path d="M8 25h168v103H8z" fill="#fff" stroke="#334155" strokeWidth="0.8" />
      <path
        d="M36 25v103M64 25v103M92 25v103M120 25v103M148 25v103M8 46h168M8 66.5h168M8 87h168M8 107.5h168"
        stroke="#cbd5e1"
        strokeWidth="0.5"
      />
      <polygon
        points={planVertices.join(' ')}
        fill="#3b82f6"
        fillOpacity="0.16"
        stroke="#1d4ed8"
        strokeWidth="1.5"
        strokeLinejoin="round"
      />
      {planVertices.map(([x, y], index) => (
        <g key={x}>
          <circle cx={x} cy={y} r="2" fill="#fff" stroke="#1d4ed8" />
          <text
            x={x + (x < 90 ? -4 : 4)}
            y={y + (y < 80 ? -4 : 8)}
            textAnchor={x < 90 ? 'end' : 'start'}
            fontSize="7"
            fontWeight="700"
            fill="#0f172a"
          >
            P{index + 1}
          </text>
        </g>
      ))}
      <path d="M164 33l4 14-4-3-4 3z" fill="#0f172a" />
      <text x="164" y="55" textAnchor="middle" fontSize="7" fontWeight="700" fill="#0f172a">
        N
      </text>
      <path d="M182 25h90v103h-90z" fill="#fff" stroke="#334155" strokeWidth="0.8" />
      <path d="M182 25h90v13h-90z" fill="#e2e8f0" stroke="#334155" strokeWidth="0.8" />
      <text x="227" y="34" textAnchor="middle" fontSize="7" fontWeight="700" fill="#0f172a">
        COORDENADAS
      </text>
      {planVertices.map((_, index) => (
        <g key={index} transform={`translate(0 ${50 + index * 14})`} fontSize="7" fill="#1e293b">
          <text x="187" fontWeight="700">
            P{index + 1}
          </text>
          <text x="234" textAnchor="end">
            349.842
          </text>
          <text x="267" textAnchor="end">
            762.451
          </text>
        </g>
      ))}
      <path d="M8 134h264v24H8z" fill="#fff" stroke="#334155" strokeWidth="0.8" />
      <path d="M8 134h264v9H8z" fill="#e2e8f0" />
      <g fontSize="6.5" fill="#0f172a">
        <text x="12" y="141" fontWeight="700">
          CARIMBO TÉCNICO
        </text>
        <text x="12" y="153">
          IMÓVEL: Fazenda Boa Vista
        </text>
        <text x="108" y="153">
          ÁREA: 2.547,38 m²
        </text>
        <text x="180" y="153">
          TÉCNICO: Eng. Marina Duarte
        </text>
      </g>
    </svg>
  );
}
