import { titleAtIntensity } from '../../../shared/looks/titleAtIntensity.ts';
import type { TitleLook } from '../../../shared/records/looks.ts';

const FOLDER_AI_TITLE_HINT = 'Each video gets its own AI title — switch to My title to write one for all';

/** `aiTitle` is the accurate title that was written for the clip, or empty. */
export const stageTitleText = (
  { mode, text, intensity }: Pick<TitleLook, 'mode' | 'text' | 'intensity'>,
  aiTitle: string,
): string => (mode === 'user' ? text : titleAtIntensity(aiTitle, intensity) || text) ?? '';

/**
 * The title to export: the one that the stage shows. Only without a transcript (`aiTitle` is null) the engine writes
 * one, from what it hears.
 */
export const shownTitle = (title: TitleLook, aiTitle: string | null): TitleLook =>
  title.mode === 'user' || aiTitle === null
    ? title
    : { ...title, mode: 'user', text: stageTitleText(title, aiTitle) };

/** In Folder every video gets its own AI title, so one typed title can't stand for them. */
export const stageTitleEdit = (
  surface: 'edit' | 'bulk',
  title: Pick<TitleLook, 'mode'>,
): { editable: boolean; hint?: string } =>
  surface === 'bulk' && title.mode !== 'user'
    ? { editable: false, hint: FOLDER_AI_TITLE_HINT }
    : { editable: true };
