// Holds the tables of who may import whom: folders, packages, and the modes among each other.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { isBuiltin } from 'node:module';
import { dirname, join, relative, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('..', import.meta.url));

/** The first matching row holds; more exact rows stand first. */
const RULES = [
  ['shared', ['shared']],
  ['desktop', ['desktop', 'shared/errors']],
  ['bridge', ['bridge', 'shared']],
  ['main', ['main', 'shared', 'bridge', 'desktop']],
  ['renderer/overlay', ['renderer/overlay', 'renderer/lib/drawing', 'shared']],
  ['renderer/lib/drawing', ['renderer/lib/drawing', 'shared']],
  ['renderer/lib', ['renderer/lib', 'shared', 'bridge']],
  ['renderer/store', ['renderer/store', 'renderer/lib', 'bridge', 'shared']],
  ['renderer/components/controls', ['renderer/components/controls', 'renderer/lib', 'shared/general']],
  ['renderer/components', ['renderer/components', 'renderer/store', 'renderer/lib', 'shared', 'bridge']],
  ['renderer', ['renderer', 'shared', 'bridge']],
  ['engine', ['engine', 'shared']],
  ['backend', ['backend', 'shared']],
];

const isReact = (name) => /^(react|react-dom|zustand)(\/|$)/.test(name);

/** The packages that a folder may not use; every matching row holds. */
const BARRED_PACKAGES = [
  ['shared', () => true],
  ['bridge', () => true],
  ['renderer', isBuiltin],
  ['renderer/lib', isReact],
];

const modeList = readFileSync(join(ROOT, 'shared/records/projectFile.ts'), 'utf8');
const PROJECT_MODES = /PROJECT_MODES = \[(.*?)\]/s.exec(modeList)[1].match(/\w+/g);

/** Folders with another name than their mode's key. */
const MODE_OF_FOLDER = { folder: 'bulk', editor: 'edit' };

/** The store of Edit's queue also holds the mode that is open and the look on screen; the rest beside it is Edit's. */
const EVERYBODYS = ['renderer/store/editor/useEditor.ts', 'renderer/store/editor/editorState.ts'];

const IN_MODE = /^renderer\/(?:(?:lib|store|components)\/(\w+)\/|start\/modes\/(\w+)\.tsx$)/;

/** The mode that a file belongs to, or undefined for one that all modes share. */
function modeOf(path) {
  const [, folder, record] = EVERYBODYS.includes(path) ? [] : (IN_MODE.exec(path) ?? []);
  const mode = MODE_OF_FOLDER[folder] ?? folder ?? record;
  return PROJECT_MODES.find((known) => known === mode);
}

const below = (path, folder) => path === folder || path.startsWith(`${folder}/`);

function* sources(folder) {
  for (const entry of readdirSync(join(ROOT, folder), { withFileTypes: true })) {
    const path = `${folder}/${entry.name}`;
    if (entry.isDirectory()) yield* sources(path);
    // Tests may import anything, drivers and fixtures included.
    else if (/\.tsx?$/.test(entry.name) && !/\.test\.tsx?$/.test(entry.name)) yield path;
  }
}

/** Why `file` may not import `target`, or null where it may. */
function objection(file, target) {
  if (!target.startsWith('.')) {
    const barred = BARRED_PACKAGES.some(([folder, bars]) => below(file, folder) && bars(target));
    return barred ? `${file} may not import the package ${target}` : null;
  }
  const path = relative(ROOT, resolve(ROOT, dirname(file), target))
    .split(sep)
    .join('/');
  const allowed = RULES.find(([folder]) => below(file, folder))[1];
  if (!allowed.some((folder) => below(path, folder))) return `${file} may not import ${path}`;
  if (modeOf(file) && modeOf(path) && modeOf(file) !== modeOf(path))
    return `${file} may not import ${path} of another mode: wire hand-overs in renderer/start, and move what modes share to a topic folder`;
  return null;
}

const IMPORT = /(?:^(?:import|export|\})[^'"\n]*\bfrom |^import |\bimport\()['"]([^'"]+)['"]/gm;

const wrong = [];
for (const top of new Set(RULES.map(([folder]) => folder.split('/')[0]))) {
  if (!existsSync(join(ROOT, top))) continue;
  for (const file of sources(top)) {
    for (const [, target] of readFileSync(join(ROOT, file), 'utf8').matchAll(IMPORT)) {
      const reason = objection(file, target);
      if (reason) wrong.push(reason);
    }
  }
}
if (wrong.length > 0) {
  console.error(wrong.join('\n'));
  process.exit(1);
}
