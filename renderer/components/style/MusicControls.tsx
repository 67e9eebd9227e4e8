/*
 * Sets the background music in two forms: a single track kept in the editor store, or a folder of
 * tracks kept in the bulk store. Both open a picker over the bridge, write the store only when
 * something was picked, and share the same volume row. What is shown follows from the store, so a
 * pick or a removal switches between the add link and the chosen file.
 */
import { lumvex } from '../../../bridge/client.ts';
import { MUSIC_VOLUME_MAX } from '../../../shared/looks/lookKeys.ts';
import { roundTo } from '../../../shared/looks/round.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { Button } from '../controls/Button.tsx';
import { Group } from '../controls/Group.tsx';
import { IconMusic } from '../controls/Icons.tsx';
import { Row } from '../controls/Row.tsx';
import { Slider } from '../controls/Slider.tsx';
import { PickedFile } from './PickedFile.tsx';
import styles from './StylePanel.module.css';

/**
 * The slider's raw position goes through roundTo before it reaches the caller, so the store gets
 * the rounded volume.
 */
const VolumeRow = ({ volume, onChange }: { volume: number; onChange(volume: number): void }) => (
  <Row label="Volume">
    <Slider
      label="Music volume"
      min={0}
      max={MUSIC_VOLUME_MAX}
      value={volume}
      onChange={(value) => onChange(roundTo(2, value))}
    />
  </Row>
);

/** One track under every export. */
export function MusicControls() {
  const music = useEditor((state) => state.music);
  const { setMusicTrack, setMusicVolume, clearMusic } = useEditor.getState();
  async function pick(): Promise<void> {
    // Read before the picker opens, so the track goes to the mode in which the button was pressed,
    // even if the mode changes while the picker is open.
    const { mode } = useEditor.getState();
    const path = await lumvex().pickAudio();
    // An empty result leaves the present track as it is, which matters for Replace.
    if (path) setMusicTrack(path, mode);
  }
  return (
    <Group label="Background music">
      {music ? (
        <>
          <PickedFile icon={<IconMusic />} path={music.track}>
            <Button look="link" title="Choose a different music track" onClick={pick}>
              Replace…
            </Button>
            <Button look="link" title="Remove the music track" onClick={clearMusic}>
              Remove
            </Button>
          </PickedFile>
          <VolumeRow volume={music.volume} onChange={setMusicVolume} />
        </>
      ) : (
        <Button
          look="link"
          className={styles.addLink}
          title="Upload your own audio (MP3, M4A, WAV) to play under the video"
          onClick={pick}
        >
          Add a music track…
        </Button>
      )}
    </Group>
  );
}

/**
 * A count of 1 gives "1 track · a random one per clip" and 3 gives "3 tracks · a random one per
 * clip"; 0 gets its own sentence.
 */
const tracksNote = (count: number): string =>
  count === 0
    ? 'No audio files in that folder'
    : `${count} ${count === 1 ? 'track' : 'tracks'} · a random one per clip`;

/** A folder of tracks, of which each video of the batch gets one. */
export function MusicFolderControls() {
  const folder = useBulk((state) => state.musicFolder);
  // The volume row depends on this count and not on the folder. A folder without tracks therefore
  // still shows its name and note, with the links to change or remove it, but no slider.
  const count = useBulk((state) => state.musicTracks.length);
  const volume = useBulk((state) => state.musicVolume);
  const { setMusicFolder, setMusicVolume, clearMusic } = useBulk.getState();
  async function pick(): Promise<void> {
    const picked = await lumvex().pickMusicFolder();
    // As with the single track, an empty result keeps the folder that was set before.
    if (picked) setMusicFolder(picked);
  }
  return (
    <Group label="Background music">
      {folder ? (
        <PickedFile icon={<IconMusic />} path={folder} note={tracksNote(count)}>
          <Button look="link" title="Choose a different music folder" onClick={pick}>
            Change folder…
          </Button>
          <Button look="link" title="Remove the music folder" onClick={clearMusic}>
            Remove
          </Button>
        </PickedFile>
      ) : (
        <Button
          look="link"
          className={styles.addLink}
          title="Each clip gets a random track from the folder"
          onClick={pick}
        >
          Add a music folder…
        </Button>
      )}
      {count > 0 && <VolumeRow volume={volume} onChange={setMusicVolume} />}
    </Group>
  );
}
