import type { ProjectLook } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { EditorFields } from './editorState.ts';

/** A look with the picture that the stage shows of its watermark. */
export type LookWithPreview = ProjectLook & Pick<EditorFields, 'wmPreviewUrl'>;
export type LookPatch = Partial<LookWithPreview>;

type LookChange = (look: LookWithPreview) => LookPatch;

let changeLook: ((mode: ProjectMode, change: LookChange) => void) | null = null;

/** The looks of the modes that aren't open lie in the project layer, which builds on this store. Set at the start. */
export function setLookDoor(change: typeof changeLook): void {
  changeLook = change;
}

/** Writes what was waited for into the look of the mode that asked for it. */
export function changeLookLate(
  set: (change: LookChange) => void,
  mode: ProjectMode,
  change: LookChange,
): void {
  if (changeLook) changeLook(mode, change);
  else set(change);
}
