import { type MediaTools, ToolTimeout } from '../tools/mediaTools.ts';

/**
 * The same tools, remembering which files they took too long to read. A probe answers "nothing" for those as well, and a
 * slow drive's video would pass for one without a picture.
 */
export function noteLateProbes(tools: MediaTools): { tools: MediaTools; wasLate(path: unknown): boolean } {
  const late = new Set<unknown>();
  return {
    wasLate: (path) => late.has(path),
    tools: {
      async run(tool, args, options) {
        const path = args.at(-1);
        try {
          const answer = await tools.run(tool, args, options);
          late.delete(path);
          return answer;
        } catch (error) {
          if (error instanceof ToolTimeout) late.add(path);
          else late.delete(path);
          throw error;
        }
      },
    },
  };
}
