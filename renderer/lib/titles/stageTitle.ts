import type { TitleLook } from '../../../shared/records/looks.ts';

export const FOLDER_AI_TITLE_HINT =
  'Each video gets its own AI title — switch to My title to write one for all';

export const stageTitleText = (title: Pick<TitleLook, 'mode' | 'text'>, aiTitle: string): string =>
  (title.mode === 'user' ? title.text : aiTitle || title.text) ?? '';

/**
 * The title to export. Left to write one again, the engine would come to another once words are cut or trimmed away.
 * The stage's AI title is always the accurate one, so a louder one is still the engine's to write.
 */
export function shownTitle(title: TitleLook, aiTitle = ''): TitleLook {
  const { mode, intensity = 'accurate' } = title;
  const showsAiTitle = mode !== 'user' && intensity === 'accurate' && aiTitle !== '';
  return showsAiTitle ? { ...title, mode: 'user', text: aiTitle } : title;
}

/** In Folder every video gets its own AI title, so one typed title can't stand for them. */
export const stageTitleEdit = (
  surface: 'edit' | 'bulk',
  title: Pick<TitleLook, 'mode'>,
): { editable: boolean; hint?: string } =>
  surface === 'bulk' && title.mode !== 'user'
    ? { editable: false, hint: FOLDER_AI_TITLE_HINT }
    : { editable: true };
