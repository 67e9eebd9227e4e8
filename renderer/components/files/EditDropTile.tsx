/*
 * Fills the empty Edit screen with two tiles, one for files and one for a folder, each with a
 * callback of its own.
 */
import { DropTile, type DropTileProps } from './DropTile.tsx';
import { EmptyScreen } from './EmptyScreen.tsx';
import { FolderIcon } from './FileIcons.tsx';

export const FolderTile = ({ onPaths }: Pick<DropTileProps, 'onPaths'>) => (
  <DropTile
    folder
    label="Drop a folder of clips"
    note="Style and export a whole batch, one after another"
    icon={<FolderIcon size={20} />}
    onPaths={onPaths}
  />
);

interface EditDropTileProps {
  /**
   * The tile decides the callback, not what was dropped: a folder dropped on the clip tile arrives
   * here too, with hadFolder set.
   */
  onClip: DropTileProps['onPaths'];
  onFolder: DropTileProps['onPaths'];
}

/** Edit without a clip. */
export const EditDropTile = ({ onClip, onFolder }: EditDropTileProps) => (
  <EmptyScreen>
    <DropTile label="Drop a clip" note="Style and export one clip" onPaths={onClip} />
    <FolderTile onPaths={onFolder} />
  </EmptyScreen>
);
