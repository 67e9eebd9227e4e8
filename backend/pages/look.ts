/** The editor's tokens (renderer/tokens.css), and what these few pages need of them. */
export const LOOK = `
@font-face { font-family: "Plus Jakarta Sans"; src: url(/assets/font.woff2) format("woff2"); font-weight: 200 800; font-display: block }
:root {
  color-scheme: light dark;
  --ground: light-dark(#eceef1, #101114);
  --surface: light-dark(#f8f9fa, #17181c);
  --raised: light-dark(#ffffff, #202227);
  --hover: light-dark(#eef0f3, #2a2c33);
  --line: light-dark(#dfe2e7, #26282e);
  --edge: light-dark(#cfd3da, #363941);
  --text: light-dark(#16181d, #eceef2);
  --muted: light-dark(#5c6370, #9aa0ac);
  --accent: light-dark(#5b46e0, #8f7dff);
  --on-accent: light-dark(#ffffff, #14101f);
  --wash: light-dark(#5b46e01a, #8f7dff24);
  --loss: light-dark(#c5303a, #ff6b6f);
  font: 500 14px/1.5 "Plus Jakarta Sans", system-ui, sans-serif;
}
* { box-sizing: border-box; margin: 0 }
body { min-height: 100vh; background: var(--ground); color: var(--text); display: grid; grid-template-rows: 44px 1fr; -webkit-font-smoothing: antialiased }
header { display: flex; align-items: center; gap: 20px; padding: 0 20px; background: var(--surface); border-bottom: 1px solid var(--line) }
header b { font-weight: 750; letter-spacing: -.01em; margin-right: auto }
header a { color: var(--muted); text-decoration: none; font-size: 13px; font-weight: 600 }
header a:hover { color: var(--text) }
main { width: 100%; max-width: 400px; margin: 0 auto; padding: 12vh 20px 64px }
main.wide { max-width: 920px; padding-top: 56px }
main.middle { max-width: 560px; padding-top: 56px }
h1 { font-size: 22px; line-height: 1.25; font-weight: 750; letter-spacing: -.015em; text-wrap: balance }
h2 { font-size: 15px; font-weight: 700; margin: 40px 0 12px }
p { color: var(--muted); text-wrap: pretty }
h1 + p { margin-top: 8px }
p strong { color: var(--text); font-weight: 650 }
form, .stack { display: grid; gap: 16px; margin-top: 24px }
label { display: grid; gap: 6px; font-size: 12px; font-weight: 600; color: var(--muted) }
input, select { width: 100%; height: 36px; padding: 0 12px; border-radius: 6px; border: 1px solid var(--edge); background: var(--raised); color: var(--text); font: 500 14px "Plus Jakarta Sans", system-ui, sans-serif }
input:hover, select:hover { border-color: var(--muted) }
:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px }
button, .button { height: 36px; padding: 0 16px; border: 0; border-radius: 6px; font: 700 14px/36px "Plus Jakarta Sans", system-ui, sans-serif; text-align: center; text-decoration: none; cursor: pointer; background: var(--accent); color: var(--on-accent); transition: filter 150ms }
button:hover, .button:hover { filter: brightness(1.08) }
button:active, .button:active { filter: brightness(.94) }
.quiet { background: var(--raised); color: var(--text); box-shadow: inset 0 0 0 1px var(--edge); font-weight: 600 }
.quiet:hover { background: var(--hover); filter: none }
a { color: var(--accent); font-weight: 600; text-decoration: none }
a:not(.button):hover { text-decoration: underline }
.error, .note { padding: 10px 12px; border-radius: 6px; font-size: 13px; color: var(--text) }
.error { background: color-mix(in srgb, var(--loss) 14%, transparent) }
.note { background: var(--wash) }
.under { margin-top: 20px; font-size: 13px; display: flex; justify-content: space-between; gap: 16px }
.cards { display: grid; grid-template-columns: repeat(auto-fit, minmax(232px, 1fr)); gap: 12px }
.card { background: var(--surface); border: 1px solid var(--line); border-radius: 10px; padding: 20px; display: grid; gap: 4px; align-content: start }
.card.chosen { border-color: var(--accent) }
.card form { margin-top: 16px; gap: 8px }
.card h3 { font-size: 14px; font-weight: 700 }
.card p { font-size: 13px }
.card .amount { font-size: 24px; line-height: 1.4; font-weight: 750; letter-spacing: -.02em; color: var(--text); font-variant-numeric: tabular-nums }
.amount small { font-size: 13px; font-weight: 500; letter-spacing: 0; color: var(--muted) }
dl { display: grid; grid-template-columns: auto 1fr; margin-top: 24px; border-top: 1px solid var(--line) }
dt, dd { padding: 10px 0; border-bottom: 1px solid var(--line) }
dt { color: var(--muted) }
dd { padding-left: 24px; text-align: right; font-weight: 600; font-variant-numeric: tabular-nums; overflow-wrap: anywhere }
dt small { display: block; font-size: 12px }
.row { display: flex; gap: 8px; flex-wrap: wrap; align-items: center }
.row form { margin: 0 }
@media (prefers-reduced-motion: reduce) { * { transition: none !important } }
`;
