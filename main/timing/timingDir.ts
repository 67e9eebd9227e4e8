/*
 * Puts the timing folder inside the app's user data folder.
 */
import { join } from 'node:path';
import type { DesktopApp } from '../../desktop/types.ts';

export const timingDir = (app: Pick<DesktopApp, 'path'>): string => join(app.path('userData'), 'timing');
