/** A stylised piece of farmland with a measured property, behind the map card's text. */
export function SatelliteCardArt() {
  // Corners in view box units, in the order in which the outline runs. Each x is also the key of
  // its circle, so it must be unique.
  const vertices = [
    [108, 34],
    [186, 24],
    [222, 58],
    [178, 92],
    [116, 78],
  ];
  // With "slice" the drawing fills its box and the overflow is cut off evenly around the centre. A
  // box of 120 by 120 shows only x 100 to 220, which loses the corner at 222, so what matters
  // belongs near the middle. Later shapes cover earlier ones, which is why the position dot comes
  // last.
  return (
    <svg
      width="100%"
      height="100%"
      viewBox="0 0 320 120"
      preserveAspectRatio="xMidYMid slice"
      aria-hidden="true"
    >
      <defs>
        <linearGradient id="home-map-ground" x1="0" y1="0" x2="1" y2="1">
          <stop offset="0" stopColor="#123a63" />
          <stop offset="1" stopColor="#081a31" />
        </linearGradient>
      </defs>
      <path d="M0 0h320v120H0z" fill="url(#home-map-ground)" />
      <path
        d="M0 44c60-30 110 8 170-8s100-30 150-10v40c-60 20-110-8-170 8S50 70 0 92z"
        fill="#22c55e"
        opacity="0.16"
      />
      <path d="M0 88c70-26 130 12 200-6s90-14 120-8v46H0z" fill="#10b981" opacity="0.2" />
      <path d="M-10 112 140-10M176 130 330 8" stroke="#e2e8f0" strokeWidth="3" opacity="0.14" />
      <path
        d="M80 0v120M160 0v120M240 0v120M0 40h320M0 80h320"
        stroke="#93c5fd"
        strokeWidth="0.8"
        strokeDasharray="3 5"
        opacity="0.35"
      />
      <polygon
        points={vertices.join(' ')}
        fill="#3b82f6"
        fillOpacity="0.3"
        stroke="#93c5fd"
        strokeWidth="2"
        strokeLinejoin="round"
      />
      {vertices.map(([x, y]) => (
        <circle key={x} cx={x} cy={y} r="3.4" fill="#fff" stroke="#1d4ed8" strokeWidth="1.4" />
      ))}
      <circle cx="162" cy="58" r="13" fill="#60a5fa" opacity="0.28" />
      <circle cx="162" cy="58" r="7" fill="#fff" />
      <circle cx="162" cy="58" r="4.4" fill="#2563eb" />
    </svg>
  );
}
