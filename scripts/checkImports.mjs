// Holds the table of who may import whom: a folder's files see only the folders named here.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('..', import.meta.url));

/** The first matching row holds; more exact rows stand first. */
const RULES = [
  ['shared', ['shared']],
  ['desktop', ['desktop', 'shared/errors']],
  ['bridge', ['bridge', 'shared']],
  ['main', ['main', 'shared', 'bridge', 'desktop']],
  ['renderer/overlay', ['renderer/overlay', 'shared']],
  ['renderer/lib', ['renderer/lib', 'shared', 'bridge']],
  ['renderer/store', ['renderer/store', 'renderer/lib', 'bridge', 'shared']],
  ['renderer/components/controls', ['renderer/components/controls', 'renderer/lib']],
  ['renderer/components', ['renderer/components', 'renderer/store', 'renderer/lib', 'shared', 'bridge']],
  ['renderer', ['renderer', 'shared', 'bridge']],
  ['engine', ['engine', 'shared']],
  ['backend', ['backend', 'shared']],
];

const below = (path, folder) => path === folder || path.startsWith(`${folder}/`);

function* sources(folder) {
  for (const entry of readdirSync(join(ROOT, folder), { withFileTypes: true })) {
    const path = `${folder}/${entry.name}`;
    if (entry.isDirectory()) yield* sources(path);
    // Tests may import anything, drivers and fixtures included.
    else if (/\.tsx?$/.test(entry.name) && !/\.test\.tsx?$/.test(entry.name)) yield path;
  }
}

const wrong = [];
for (const top of [...new Set(RULES.map(([folder]) => folder.split('/')[0]))]) {
  if (!existsSync(join(ROOT, top))) continue;
  for (const file of sources(top)) {
    const allowed = RULES.find(([folder]) => below(file, folder))[1];
    const text = readFileSync(join(ROOT, file), 'utf8');
    for (const [, , target] of text.matchAll(/(from|import|import\()\s*\(?['"](\.{1,2}\/[^'"]+)['"]/g)) {
      const path = relative(ROOT, resolve(ROOT, dirname(file), target))
        .split(sep)
        .join('/');
      if (!allowed.some((folder) => below(path, folder))) wrong.push(`${file} may not import ${path}`);
    }
  }
}
if (wrong.length > 0) {
  console.error(wrong.join('\n'));
  process.exit(1);
}
