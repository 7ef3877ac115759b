/*
 * Stacks three map layers as tilted plates, with the same property marked on each. Flat paths in
 * percent are bent into perspective by onPlate, so one outline serves the whole stack.
 */
import { after, Stage } from './art';
import motion from './motion.module.css';

/** Lays a path over a plate that lies before the viewer; its numbers are percents across and towards him. */
function onPlate(path: string): string {
  // Only whole numbers parted by one space are matched; command letters pass through. Paths must
  // therefore use absolute points, without decimals or commas.
  return path.replace(/(\d+) (\d+)/g, (_, across, near) => {
    // The plate is 212 wide at the back and 304 in front. The point 34 60 gets width 267.2 and
    // becomes 117.2 37.2.
    const width = 212 + 0.92 * near;
    return `${(160 + (across / 100 - 0.5) * width).toFixed(1)} ${(near * 0.62).toFixed(1)}`;
  });
}

const surface = onPlate('M0 0L100 0 100 100 0 100z');
/** The one property that all the layers are asked about. */
const property = onPlate('M34 60L51 8 67 15 55 66 39 90z');

/**
 * Listed from the bottom plate up, at y 190, 97 and 4. The parcel lines reuse the property's
 * corners, so they must change with it.
 */
const plates = [
  {
    name: 'IBGE',
    content: 'Municípios',
    color: '#a78bfa',
    ground: '#2e1f5e',
    lines: 'M0 50L16 40 26 74 22 100M24 0L28 22 16 40M28 22L74 8 78 0M74 8L82 55 74 100M82 55L100 42',
  },
  {
    name: 'SIGEF / INCRA',
    content: 'Parcelas certificadas',
    color: '#fb923c',
    ground: '#5a2c10',
    lines:
      'M5 10L27 8 51 8 34 60 5 52zM27 8L22 56M5 52L34 60 39 90 4 92zM67 15L95 12 96 50 55 66zM55 66L96 50 97 91 39 90z',
  },
  { name: 'CAR', content: 'Área do imóvel', color: '#4ade80', ground: '#12472d', lines: '' },
];

export function TutorialHeroLayers() {
  return (
    <Stage>
      {plates.map(({ name, content, color, ground, lines }, index) => (
        <g key={name} transform={`translate(0 ${190 - index * 93})`}>
          <g className={motion.rise} style={after(0.1 + index * 0.4)} stroke={color} strokeWidth="1.5">
            <path d={surface} fill={ground} />
            <path d={onPlate(lines)} />
            <path d={property} fill={color} fillOpacity="0.4" stroke="#fff" strokeWidth="2.2" />
            <path d="M8 62h304v16a8 8 0 0 1-8 8H16a8 8 0 0 1-8-8z" fill="#0a1a30" />
            <text x="18" y="80" fontSize="15" fontWeight="700" fill={color} stroke="none">
              {name}
              <tspan fontWeight="400" fill="#c3d3ea">
                {' · '}
                {content}
              </tspan>
            </text>
          </g>
        </g>
      ))}
    </Stage>
  );
}
