/**
 * Builds one SVG picture, as a string, of two people at microphones in a room. A fixed table of
 * looks feeds one drawing function, which paints each person around the middle of the face and
 * then moves the whole group into place. The only thing that varies between calls is the list of
 * mouth openings, matched to the people by position. Nothing random or stored takes part, so the
 * same openings give the same string.
 */
interface Host {
  x: number;
  skin: [light: string, shade: string];
  hair: string;
  shirt: string;
  lips: string;
  longHair: boolean;
}

/**
 * The order counts: `drawStudio` gives the first opening to the first host. Each `x` also ends the
 * ids of that host's gradients, so two hosts with one `x` would share their colours.
 */
const HOSTS: readonly Host[] = [
  {
    x: 520,
    skin: ['#f3c7a4', '#d79a74'],
    hair: '#3a2119',
    shirt: '#e4674d',
    lips: '#b9504c',
    longHair: true,
  },
  {
    x: 1400,
    skin: ['#b97d55', '#8a5636'],
    hair: '#17120f',
    shirt: '#2f9c95',
    lips: '#74392e',
    longHair: false,
  },
];

/**
 * Mirrors about x = 0, which is the middle of the face: an ear at 114 gets its twin at -114.
 */
const bothSides = (shape: string): string => `${shape}<g transform="scale(-1 1)">${shape}</g>`;

/** Around the middle of the face. `open` is how far the mouth is open, from 0 to 1. */
function drawHost({ x, skin, hair, shirt, lips, longHair }: Host, open: number): string {
  // Sets how low the lower lip hangs. It is 8 when closed and 42 when wide open, which puts the
  // curve's control point at 90 + 1.3 × 8 = 100.4 or at 144.6. The chin sinks with it, from 152 to
  // 160.
  const jaw = 8 + 34 * open;
  // Later shapes cover earlier ones, so long hair starts behind the shoulders and the fringe comes
  // after the face. The microphone leans in from the inner side: 960 is the middle of the picture.
  return `<g transform="translate(${x} 500)">
    <radialGradient id="skin${x}" cy=".42" r=".62"><stop offset=".45" stop-color="${skin[0]}"/><stop offset="1" stop-color="${skin[1]}"/></radialGradient>
    ${longHair ? `<path d="M-150-40C-160-230 160-230 150-40S200 250 120 260H-120C-200 250-140 120-150-40" fill="${hair}"/>` : ''}
    <path d="M-270 580C-280 270-190 225-60 200H60C190 225 280 270 270 580" fill="${shirt}"/>
    <path d="M-52 100V205Q0 270 52 205V100" fill="${skin[1]}"/>
    ${bothSides(`<ellipse cx="114" cy="8" rx="17" ry="31" fill="${skin[1]}"/>`)}
    <path d="M-114-40C-114-190 114-190 114-40C116 80 70 ${152 + 8 * open} 0 ${152 + 8 * open}S-116 80-114-40" fill="url(#skin${x})"/>
    <path d="${longHair ? 'M-122 10C-150-220 150-220 122 10C110-50 70-70 30-112C-10-70-100-70-122 10' : 'M-116-14C-160-230 160-230 116-14C108-60 100-88 76-100Q0-84-76-100C-100-88-108-60-116-14'}" fill="${hair}"/>
    ${bothSides(`<ellipse cx="48" cy="-14" rx="34" ry="22" fill="${skin[1]}" opacity=".45"/>
      <path d="M24-8Q47-32 72-9Q48 8 24-8" fill="#fbf6f0"/><circle cx="47" cy="-11" r="11" fill="#33201a"/>
      <path d="M22-8Q47-34 74-9" fill="none" stroke="${hair}" stroke-width="4" stroke-linecap="round"/>
      <path d="M22-42Q50-58 80-40" fill="none" stroke="${hair}" stroke-width="9" stroke-linecap="round"/>`)}
    <path d="M-7-4L-22 42Q0 58 22 42L7-4" fill="${skin[1]}" opacity=".6"/>
    ${bothSides(`<ellipse cx="11" cy="46" rx="6" ry="3.5" fill="${hair}" opacity=".55"/>`)}
    <path d="M-40 82Q0 ${84 - 6 * open} 40 82Q0 ${90 + jaw * 1.3} -40 82" fill="#3b1512" stroke="${lips}" stroke-width="8" stroke-linejoin="round"/>
    <path d="M-27 86Q0 84 27 86Q0 99-27 86" fill="#fff"/>
    <g transform="translate(${x < 960 ? 150 : -150} 250) rotate(${x < 960 ? -24 : 24})">
      <rect x="-7" width="14" height="340" fill="#15161c"/><rect x="-38" y="-90" width="76" height="150" rx="38" fill="#272a35"/>
      <rect x="-40" y="-8" width="80" height="12" rx="4" fill="#8d93a5"/>
    </g>
  </g>`;
}

/** Two drawn people at their microphones, 1920×1080, as SVG. Nobody's likeness, so it may be published. */
export function drawStudio(mouths: readonly number[]): string {
  // 32 slats, 60 apart, fill the width of 1920; the last covers 1870 to 1908.
  const slats = Array.from(
    { length: 32 },
    (_, at) => `<rect x="${at * 60 + 10}" width="38" height="1080" fill="#fff" opacity=".035"/>`,
  );
  const lamps = HOSTS.map(
    ({ x, shirt }) =>
      `<radialGradient id="lamp${x}"><stop stop-color="${shirt}" stop-opacity=".55"/><stop offset="1" stop-color="${shirt}" stop-opacity="0"/></radialGradient><circle cx="${x}" cy="520" r="620" fill="url(#lamp${x})"/>`,
  );
  // The lamps lie under the hosts and the table over them, where it hides the lower edge of the
  // shirts. A host with no opening given keeps the mouth closed.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="1920" height="1080">
    <rect width="1920" height="1080" fill="#23213f"/>${slats.join('')}${lamps.join('')}
    <path d="M960 0V210" stroke="#0f0e1d" stroke-width="6"/><circle cx="960" cy="290" r="30" fill="#ffe9b0"/>
    <path d="M870 290A90 90 0 0 1 1050 290" fill="#e9b44c"/>
    ${HOSTS.map((host, at) => drawHost(host, mouths[at] ?? 0)).join('')}
    <rect y="1010" width="1920" height="70" fill="#7a4f35"/><rect y="1010" width="1920" height="10" fill="#9a6a49"/>
  </svg>`;
}
