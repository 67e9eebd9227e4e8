// Puts what the engine's folder holds besides programs in place: the preset fonts and the typing sound.
import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { typingTaps } from './typingTaps.mjs';

/**
 * Resolved from this script's own location, so the build finds the packages whatever the working
 * directory is.
 */
const PACKAGES = fileURLToPath(new URL('../node_modules/@expo-google-fonts', import.meta.url));

/** File as `PRESET_FONTS` names it → where its package keeps it. */
const FONTS = {
  'Montserrat-ExtraBold.ttf': 'montserrat/800ExtraBold/Montserrat_800ExtraBold.ttf',
  'Poppins-ExtraBold.ttf': 'poppins/800ExtraBold/Poppins_800ExtraBold.ttf',
  'Anton-Regular.ttf': 'anton/400Regular/Anton_400Regular.ttf',
  'BebasNeue-Regular.ttf': 'bebas-neue/400Regular/BebasNeue_400Regular.ttf',
  'ArchivoBlack-Regular.ttf': 'archivo-black/400Regular/ArchivoBlack_400Regular.ttf',
  'DMSerifDisplay-Italic.ttf': 'dm-serif-display/400Regular_Italic/DMSerifDisplay_400Regular_Italic.ttf',
  'Caveat-Bold.ttf': 'caveat/700Bold/Caveat_700Bold.ttf',
  'Inter-Black.ttf': 'inter/900Black/Inter_900Black.ttf',
  'Montserrat-Black.ttf': 'montserrat/900Black/Montserrat_900Black.ttf',
  'Poppins-Black.ttf': 'poppins/900Black/Poppins_900Black.ttf',
  'Bangers-Regular.ttf': 'bangers/400Regular/Bangers_400Regular.ttf',
  'LuckiestGuy-Regular.ttf': 'luckiest-guy/400Regular/LuckiestGuy_400Regular.ttf',
  'InstrumentSerif-Italic.ttf': 'instrument-serif/400Regular_Italic/InstrumentSerif_400Regular_Italic.ttf',
  'RedditSans-Black.ttf': 'reddit-sans/900Black/RedditSans_900Black.ttf',
};

/**
 * Runs synchronously, and an error thrown here makes `buildAll` fail before it writes its stamp,
 * so the next build does not count as up to date.
 */
export function copyAssets(engineFolder) {
  const fonts = join(engineFolder, 'fonts');
  const sounds = join(engineFolder, 'sfx');
  // `recursive` also creates a missing engine folder and accepts one left by an earlier build.
  mkdirSync(fonts, { recursive: true });
  mkdirSync(sounds, { recursive: true });
  // Copies under the table's key, overwriting an older copy: `inter/900Black/Inter_900Black.ttf`
  // becomes `fonts/Inter-Black.ttf`. A package that is not installed makes the copy throw.
  for (const [file, source] of Object.entries(FONTS)) copyFileSync(join(PACKAGES, source), join(fonts, file));
  // The sound has no source file to copy; `typingTaps` produces its contents at each run.
  writeFileSync(join(sounds, 'typing_taps.wav'), typingTaps());
}
