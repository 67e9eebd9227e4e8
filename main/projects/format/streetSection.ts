import { isRec } from '../../../shared/general/typeGuards.ts';
import { parseStreetInterviewOptions } from '../../../shared/looks/streetOptions.ts';
import { isHashText, namesMedia, type SectionCheck, withoutPaths } from './sectionFields.ts';

export const streetSection: SectionCheck = (section, mediaIds) => {
  const { project, setup } = section;
  if (!isRec(project) || !isRec(setup) || !Array.isArray(project.sources)) return null;
  if (!project.sources.every((source) => namesMedia(source, mediaIds) && isHashText(source.hash)))
    return null;
  return {
    ...section,
    project: { ...project, sources: project.sources.map(withoutPaths) },
    setup: parseStreetInterviewOptions(setup),
  };
};
