import { hasImageExt } from '../../../shared/looks/lookValidation.ts';

type PathOf = (file: File) => string;

/** Where the dropped files lie, in drop order; what lies on no disk is left out. */
export const pathsFromDrop = (files: Iterable<File>, pathOf: PathOf): string[] =>
  Array.from(files, pathOf).filter((path) => path !== '');

export const imagePathsFromDrop = (files: Iterable<File>, pathOf: PathOf): string[] =>
  pathsFromDrop(files, pathOf).filter(hasImageExt);
