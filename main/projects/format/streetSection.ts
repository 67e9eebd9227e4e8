/*
 * Checks a stored street section and hands it on in today's form, with its sources passed through
 * withoutPaths. It answers null when the record can't be migrated or its setup is no record.
 */
import { isRec } from '../../../shared/general/typeGuards.ts';
import { parseStreetInterviewOptions } from '../../../shared/looks/streetOptions.ts';
import { migrateStreetProject } from '../street/migrateStreetProject.ts';
import { isHashText, namesMedia, type SectionCheck, withoutPaths } from './sectionFields.ts';

export const streetSection: SectionCheck = (section, mediaIds) => {
  const { setup } = section;
  const project = migrateStreetProject(section.project);
  if (!project || !isRec(setup) || !project.timeline.every(isRec)) return null;
  // A source that fails either check refuses the whole section.
  if (!project.sources.every((source) => namesMedia(source, mediaIds) && isHashText(source.hash)))
    return null;
  return {
    ...section,
    project: { ...project, sources: project.sources.map((source) => withoutPaths({ ...source })) },
    setup: parseStreetInterviewOptions(setup),
  };
};
