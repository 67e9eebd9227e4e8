import type { BuildOptions } from 'esbuild';

/** How a TypeScript file, named from the project's root, becomes a Node program. */
export function nodeProgram(entry: string, outfile: string): BuildOptions;
