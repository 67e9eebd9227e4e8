/** The last part of a path of any system. Only Windows separates by backslashes; elsewhere one is part of a name. */
export const basename = (path: string): string =>
  path.slice(Math.max(path.lastIndexOf('/'), path.startsWith('/') ? -1 : path.lastIndexOf('\\')) + 1);
