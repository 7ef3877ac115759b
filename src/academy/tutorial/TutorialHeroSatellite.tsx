/*
 * Shows a drawn aerial picture on which taps set the corners of the shared property, while two
 * cards count up its area and perimeter. The corners go from metres to drawing units when the
 * module loads, and the component spreads them over the taps, the vertices, the outline and the
 * fill. The landscape is made of plain paths inside a rounded clip, which trims the river and the
 * road where they run past the edges.
 */
import {
  after,
  integerFormatPtBr,
  Outline,
  place,
  propertyCorners,
  Stage,
  sideSec,
  twoDecimalFormatPtBr,
  Vertex,
} from './art';
import { CountUpText } from './CountUpText';
import motion from './motion.module.css';

/**
 * The scale is bounded by the cards, which begin at y 216: the lowest corner lands at 22 + 65.52 *
 * 2.7 = 198.9, so its vertex stays clear of them.
 */
const corners = place(propertyCorners, [56, 22], 2.7);
/**
 * Shared by both cards so that area and perimeter start and finish together. The targets 2547.38
 * and 214 are written out below and are not computed, so they must be changed along with
 * propertyCorners.
 */
const count = { durationMs: 1700, delayMs: 700 };

/** A finger sets the corners on the imagery; area and perimeter follow. */
export function TutorialHeroSatellite() {
  // For each corner the tap comes first, the vertex 0.05 s later and the side that leaves it 0.1 s
  // after that, all in steps of sideSec. The tap circle has opacity 0 of its own, so it shows
  // nothing except what its animation brings out. The fill at 1.6 s arrives as the last side,
  // begun at 1.43 s, is being drawn.
  return (
    <Stage>
      <defs>
        <clipPath id="tutorial-imagery">
          <rect width="320" height="280" rx="22" />
        </clipPath>
      </defs>
      <g clipPath="url(#tutorial-imagery)">
        <path d="M0 0h320v280H0z" fill="#12352f" />
        <path d="M0 0h132L92 74 0 108z" fill="#1d4a34" />
        <path d="M132 0h100l-18 62-122 12z" fill="#3b4a2c" />
        <path d="M232 0h88v96l-106-34z" fill="#23503a" />
        <path d="M0 108l92-34 34 92L0 214z" fill="#2c4228" />
        <path d="M92 74l122-12 20 96-108 8z" fill="#2f5a3a" />
        <path d="M214 62l106 34v88l-86-26z" fill="#463f2a" />
        <path d="M126 166l108-8 22 122H142z" fill="#1b4436" />
        <path d="M0 214l126-48 16 114H0z" fill="#24513d" />
        <g stroke="#fff" strokeOpacity="0.07" strokeWidth="2">
          <path d="M140 8l-30 60M156 6l-30 62M172 4l-28 62M188 2l-26 62M204 0l-24 62M220 0l-22 62" />
          <path d="M12 120l22 78M32 112l22 78M52 104l22 78M72 98l22 78M92 90l22 78" />
        </g>
        <path d="M-10 250C60 214 84 268 150 236s92-40 180-20" stroke="#3d7ea6" strokeWidth="9" />
        <path
          d="M268-10C250 70 300 120 286 180s-30 60-26 110"
          stroke="#b9a98a"
          strokeOpacity="0.6"
          strokeWidth="5"
        />
        <path
          d="M64 0v280M128 0v280M192 0v280M256 0v280M0 56h320M0 112h320M0 168h320M0 224h320"
          stroke="#dbeafe"
          strokeOpacity="0.3"
          strokeDasharray="3 6"
        />
      </g>
      <polygon
        className={motion.fadeUp}
        style={after(1.6)}
        points={corners.join(' ')}
        fill="#3b82f6"
        fillOpacity="0.36"
      />
      <Outline corners={corners} color="#bfdbfe" delay={0.55} />
      {corners.map((corner, index) => (
        <g key={index}>
          <circle
            className={motion.tap}
            style={after(0.4 + index * sideSec)}
            cx={corner[0]}
            cy={corner[1]}
            r="24"
            fill="#fff"
            opacity="0"
          />
          <Vertex at={corner} color="#2563eb" delay={0.45 + index * sideSec} />
        </g>
      ))}
      <g className={motion.rise} style={after(0.6)} fill="#fff">
        <rect x="12" y="216" width="166" height="54" rx="14" fill="#071223" fillOpacity="0.9" />
        <rect x="186" y="216" width="122" height="54" rx="14" fill="#071223" fillOpacity="0.9" />
        <g fontSize="15" fill="#bfdbfe">
          <text x="26" y="236">
            Área
          </text>
          <text x="200" y="236">
            Perímetro
          </text>
        </g>
        <g fontSize="21" fontWeight="700">
          <CountUpText
            x="26"
            y="260"
            countTo={2547.38}
            count={count}
            numberFormat={twoDecimalFormatPtBr}
            unit=" m²"
          />
          <CountUpText
            x="200"
            y="260"
            countTo={214}
            count={count}
            numberFormat={integerFormatPtBr}
            unit=" m"
          />
        </g>
      </g>
    </Stage>
  );
}
