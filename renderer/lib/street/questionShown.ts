/** Whether the question stands on the stage, in the lanes and in the export. */
export const questionShown = (questionText: string, titleEnabled: boolean): boolean =>
  titleEnabled && questionText.trim() !== '';
