/*
 * Tells whether the editor is in street mode, as a one-time read or as a hook that renders again
 * when the answer flips.
 */
import { useEditor } from '../editor/useEditor.ts';

type WithMode = Pick<ReturnType<typeof useEditor.getState>, 'mode'>;

const isStreet = ({ mode }: WithMode): boolean => mode === 'street';

export const streetOn = (): boolean => isStreet(useEditor.getState());
export const useStreetOn = (): boolean => useEditor(isStreet);
