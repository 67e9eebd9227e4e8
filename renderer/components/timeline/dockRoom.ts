import { createContext } from 'react';

/** Asks for so many more pixels: the dock's rows don't all fit. Nobody hears it outside of the editor's shell. */
export const DockRoom = createContext<(missingPx: number) => void>(() => {});
