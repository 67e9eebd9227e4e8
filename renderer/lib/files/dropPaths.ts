import { hasImageExt } from '../../../shared/media/extensions.ts';

type PathOf = (file: File) => string;

/** The paths of the dropped files, in drop order; items without a path on disk are left out. */
export const pathsFromDrop = (files: Iterable<File>, pathOf: PathOf): string[] =>
  Array.from(files, pathOf).filter((path) => path !== '');

export const imagePathsFromDrop = (files: Iterable<File>, pathOf: PathOf): string[] =>
  pathsFromDrop(files, pathOf).filter(hasImageExt);
