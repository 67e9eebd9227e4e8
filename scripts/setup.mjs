// Installs what a machine lacks: npm packages always, system programs by apt where it may, else one clear line.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, lstatSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

/** Program on the path → Debian package that brings it. */
const PROGRAMS = {
  app: {
    ffmpeg: 'ffmpeg',
    ffprobe: 'ffmpeg',
    pocketsphinx_continuous: 'pocketsphinx pocketsphinx-en-us',
    zenity: 'zenity',
  },
  test: { flite: 'flite', Xvfb: 'xvfb' },
};
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];

const onPath = (program) =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, program), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });

/** Captions and titles may hold emoji: without a font for them an export burns in empty boxes. */
const EMOJI_FONT = 'fonts-noto-color-emoji';
const hasEmojiFont = () => {
  const { stdout, error } = spawnSync('fc-list', [':lang=und-zsye'], { encoding: 'utf8' });
  return error ? existsSync('/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf') : stdout.trim() !== '';
};

const run = (command, args, options = {}) =>
  spawnSync(command, args, { cwd: ROOT, stdio: 'inherit', shell: process.platform === 'win32', ...options })
    .status === 0;

function installNodePackages() {
  const folder = join(ROOT, 'node_modules');
  // A linked folder belongs to another checkout: installing would empty that one.
  if (existsSync(folder) && lstatSync(folder).isSymbolicLink()) return;
  const mark = join(folder, '.installed-for');
  const wanted = createHash('sha256')
    .update(readFileSync(join(ROOT, 'package-lock.json')))
    .digest('hex');
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return;
  console.log('Installing the npm packages…');
  if (!run('npm', ['ci', '--no-audit', '--no-fund']))
    fail('The npm packages could not be installed; see above.');
  writeFileSync(mark, wanted);
}

function installSystemPrograms(kinds) {
  if (process.platform !== 'linux') return;
  const wanted = kinds.flatMap((kind) => Object.entries(PROGRAMS[kind]));
  const packages = wanted.filter(([program]) => !onPath(program)).map(([, name]) => name);
  if (!BROWSERS.some(onPath) && !process.env.TESSARY_BROWSER) packages.push('chromium');
  if (!hasEmojiFont()) packages.push(EMOJI_FONT);
  if (packages.length === 0) return;
  const names = [...new Set(packages.join(' ').split(' '))];
  const prefix = process.getuid() === 0 ? [] : ['sudo', '-n'];
  const apt = (...args) => {
    const [command, ...rest] = [...prefix, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', ...args];
    return run(command, rest, { stdio: ['ignore', 'ignore', 'inherit'] });
  };
  if (onPath('apt-get') && (prefix.length === 0 || run('sudo', ['-n', 'true'], { stdio: 'ignore' }))) {
    console.log(`Installing ${names.join(', ')}…`);
    if (apt('update', '-qq') && apt('install', '-y', '-qq', ...names)) return;
  }
  if (packages.every((name) => name === EMOJI_FONT))
    return console.log(`No emoji font found: captions can't show emoji until you install ${EMOJI_FONT}.`);
  fail(`Tessary needs these programs; please install them and start again: ${names.join(' ')}`);
}

function fail(message) {
  console.error(message);
  process.exit(1);
}

/** `kinds`: "app" for running it, "test" for what only the tests use. */
export function setUp(kinds) {
  installNodePackages();
  installSystemPrograms(kinds);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) setUp(['app', 'test']);
