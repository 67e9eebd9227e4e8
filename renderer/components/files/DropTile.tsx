import { type DragEvent, type ReactNode, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { imagePathsFromDrop, pathsFromDrop } from '../../lib/files/dropPaths.ts';
import { showToast } from '../../store/shell/toast.ts';
import { IconPlus } from '../controls/Icons.tsx';
import styles from './DropTile.module.css';
import { UploadIcon } from './FileIcons.tsx';

export interface DropTileProps {
  /** "full": on an empty screen; "compact": under a list; "row": one line inside a card. */
  size?: 'full' | 'compact' | 'row';
  label: string;
  /** Under the label of a full tile. */
  note?: string;
  icon?: ReactNode;
  /** Takes a folder of videos. */
  folder?: boolean;
  /** Takes a picture. */
  accept?: 'image';
  title?: string;
  /** Gets at least one path. `hadFolder`: some come from a folder that was dropped or chosen. */
  onPaths: (paths: string[], hadFolder: boolean) => Promise<void> | void;
}

const warnOfEmptyFolder = () => showToast('There are no videos in that folder.', { tone: 'warn' });

/** Hands on the videos among dropped files, and those in dropped folders. */
export async function takeVideos(files: Iterable<File>, onPaths: DropTileProps['onPaths']): Promise<void> {
  const dropped = pathsFromDrop(files, lumvex().pathForFile);
  if (dropped.length === 0) return;
  const paths = (await lumvex().pickVideoFolder(dropped)) ?? [];
  const hadFolder = paths.length !== dropped.length || paths.some((path, i) => path !== dropped[i]);
  if (paths.length > 0) return onPaths(paths, hadFolder);
  warnOfEmptyFolder();
}

/** Local files come into the program here, dropped or chosen. */
export function DropTile(props: DropTileProps) {
  const { size = 'full', label, note, icon, folder = false, accept, onPaths } = props;
  const [isOver, setIsOver] = useState(false);
  const isImage = accept === 'image';
  const things = isImage ? 'a picture' : folder ? 'a folder' : 'files';
  const title =
    props.title ?? `Drop ${things} here, or click to ${isImage || folder ? 'choose one' : 'browse'}`;

  const browse = async () => {
    const chosen = isImage
      ? [await lumvex().pickImage()].flatMap((image) => image?.path ?? [])
      : await (folder ? lumvex().pickVideoFolder() : lumvex().pickVideos());
    if (chosen?.length) await onPaths(chosen, folder);
    else if (chosen && folder) warnOfEmptyFolder();
  };

  const take = async (files: readonly File[]) => {
    if (!isImage) return takeVideos(files, onPaths);
    const dropped = imagePathsFromDrop(files, lumvex().pathForFile);
    if (dropped.length > 0) return onPaths(dropped, false);
  };

  const onDrop = (event: DragEvent) => {
    event.preventDefault();
    setIsOver(false);
    // Read now: after the event the list is empty.
    void take([...event.dataTransfer.files]);
  };

  return (
    <button
      type="button"
      title={title}
      className={styles[size]}
      data-over={isOver || undefined}
      onClick={() => void browse()}
      onDragOver={(event) => {
        event.preventDefault();
        setIsOver(true);
      }}
      onDragLeave={(event) => {
        // Moving onto the tile's own text is no leaving.
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setIsOver(false);
      }}
      onDrop={onDrop}
    >
      <i className={styles.icon}>
        {size === 'full' ? (icon ?? <UploadIcon size={20} />) : <IconPlus size={12} />}
      </i>
      <span className={styles.label}>{isOver ? 'Drop to add' : label}</span>
      {size === 'full' && note && <span className={styles.note}>{note}</span>}
    </button>
  );
}
