/*
 * Shows a PDF window with a small plan, a coordinate table and a title block, in front of two
 * blank sheets. One list of corners feeds the filled polygon, the outline, the markers and the
 * number of table rows, so those agree by index. The figures and texts on the sheet are fixed and
 * are not worked out from the corners. There is no state: the picture fills in through animation
 * delays.
 */
import { after, Outline, type Point, Stage, sideSec } from './art';
import motion from './motion.module.css';

/**
 * Already in drawing units, unlike the scenes that place metres. They have to stay inside the plan
 * frame, x 10 to 168 and y 72 to 200, and left of the north arrow, which begins at x 149. Their
 * number also sets the table: row six lies at 105 + 5 * 17.5 = 192.5, just above the frame's end
 * at 200, so a seventh would fall out of it.
 */
const corners: readonly Point[] = [
  [30, 138],
  [84, 82],
  [138, 90],
  [128, 116],
  [96, 148],
  [46, 172],
];

/** The survey as the finished sheet: only a picture, with the same coordinates in each row of its table. */
export function TutorialHeroDelivery() {
  // The sheets are painted from back to front but appear from front to back: the window at once,
  // the next at 0.15 s, the last at 0.3 s. Markers come after the outline so that they cover the
  // ends of its sides. In a table row the translate has a group of its own inside the animated
  // one, because a CSS transform would replace the attribute on the same element.
  return (
    <Stage>
      <rect
        className={motion.fadeUp}
        style={after(0.3)}
        x="26"
        y="2"
        width="268"
        height="60"
        rx="12"
        fill="#64748b"
      />
      <rect
        className={motion.fadeUp}
        style={after(0.15)}
        x="14"
        y="9"
        width="292"
        height="60"
        rx="12"
        fill="#a9b8cc"
      />
      <g className={motion.rise}>
        <path d="M2 46V30a12 12 0 0 1 12-12h292a12 12 0 0 1 12 12v16z" fill="#1b2c47" />
        <g fill="#6f8bb3">
          <circle cx="18" cy="32" r="4.5" />
          <circle cx="32" cy="32" r="4.5" />
          <circle cx="46" cy="32" r="4.5" />
        </g>
        <text x="62" y="37" fontSize="15" fill="#fff">
          planta-topografica.pdf
        </text>
        <path d="M2 46h316v220a12 12 0 0 1-12 12H14a12 12 0 0 1-12-12z" fill="#f8fafc" />
        <path d="M2 46h316v19H2z" fill="#12305c" />
        <g fill="#fff" fontWeight="700">
          <text x="10" y="59.5" fontSize="11">
            Velunor
          </text>
          <text x="310" y="59" textAnchor="end" fontSize="9.5">
            PLANTA TOPOGRÁFICA GEORREFERENCIADA
          </text>
        </g>
        <path d="M10 72h158v128H10z" fill="#fff" stroke="#334155" />
        <path d="M49.5 72v128M89 72v128M128.5 72v128M10 104h158M10 136h158M10 168h158" stroke="#cbd5e1" />
        <path d="M154 80l5 16-5-3.5-5 3.5z" fill="#0f172a" />
        <text x="154" y="108" textAnchor="middle" fontSize="11" fontWeight="700" fill="#0f172a">
          N
        </text>
      </g>
      <polygon
        className={motion.fadeUp}
        style={after(1.7)}
        points={corners.join(' ')}
        fill="#3b82f6"
        fillOpacity="0.2"
      />
      <Outline corners={corners} color="#1d4ed8" delay={0.5} width={2.2} />
      <g className={motion.fadeUp} style={after(0.5)}>
        <path d="M174 72h136v128H174z" fill="#fff" stroke="#334155" />
        <path d="M174 72h136v18H174z" fill="#e2e8f0" stroke="#334155" />
        <text x="242" y="85" textAnchor="middle" fontSize="11" fontWeight="700" fill="#0f172a">
          COORDENADAS
        </text>
      </g>
      {corners.map(([x, y], index) => (
        <g key={index}>
          <circle
            className={motion.pop}
            style={after(0.5 + index * sideSec)}
            cx={x}
            cy={y}
            r="3.5"
            fill="#fff"
            stroke="#1d4ed8"
            strokeWidth="2"
          />
          <g className={motion.fadeUp} style={after(0.6 + index * 0.2)} fontSize="11" fill="#1e293b">
            <g transform={`translate(0 ${105 + index * 17.5})`}>
              <text x="181" fontWeight="700">
                P{index + 1}
              </text>
              <text x="250" textAnchor="end">
                349.842
              </text>
              <text x="305" textAnchor="end">
                762.451
              </text>
            </g>
          </g>
        </g>
      ))}
      <g className={motion.fadeUp} style={after(1.5)} fontSize="11.5" fill="#0f172a">
        <path d="M10 206h300v62H10z" fill="#fff" stroke="#334155" />
        <path d="M10 206h300v18H10z" fill="#fde68a" stroke="#334155" />
        <text x="17" y="219" fontWeight="700" fontSize="11">
          CARIMBO TÉCNICO
        </text>
        <text x="17" y="241">
          IMÓVEL: Fazenda Boa Vista
        </text>
        <text x="17" y="259">
          ÁREA: 2.547,38 m²
        </text>
        <text x="303" y="259" textAnchor="end">
          ART/CREA: ✓
        </text>
      </g>
    </Stage>
  );
}
