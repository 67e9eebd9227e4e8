import { titleAtIntensity } from '../../../shared/looks/titleAtIntensity.ts';
import type { TitleLook } from '../../../shared/records/looks.ts';

const FOLDER_AI_TITLE_HINT = 'Each video gets its own AI title — switch to My title to write one for all';

/** `aiTitle` is the accurate title that came with the clip's transcript, or empty. */
export const stageTitleText = (
  { mode, text, intensity }: Pick<TitleLook, 'mode' | 'text' | 'intensity'>,
  aiTitle: string,
): string => (mode === 'user' ? text : titleAtIntensity(aiTitle, intensity) || text) ?? '';

/** The title to export. Left to write one again, the engine would come to another once words are cut or trimmed away. */
export const shownTitle = (title: TitleLook, aiTitle = ''): TitleLook =>
  title.mode === 'user' || aiTitle === ''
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
