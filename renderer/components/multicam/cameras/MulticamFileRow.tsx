import { useEffect, useState } from 'react';
import { createSingleFlight } from '../../../../shared/general/singleFlight.ts';
import { basename } from '../../../lib/format/basename.ts';
import { fmtLength } from '../../../lib/format/fmtLength.ts';
import { replacedFiles } from '../../../lib/media/fileVersionOf.ts';
import { probeSeconds } from '../../../lib/multicam/runs/askHost.ts';
import { Button } from '../../controls/Button.tsx';
import { IconX } from '../../controls/Icons.tsx';
import styles from './Cameras.module.css';

/** The lengths that were read; a file that couldn't be read is asked about again. */
const known = new Map<string, number>();
replacedFiles.subscribe((path) => known.delete(path));
const probes = createSingleFlight<number>();

function useFileDuration(path: string): number | undefined {
  const [, setProbed] = useState<string>();
  useEffect(() => {
    if (known.has(path)) return;
    void probes
      .run(path, () => probeSeconds(path))
      .then((seconds) => {
        if (seconds > 0) known.set(path, seconds);
        setProbed(path);
      });
  }, [path]);
  return known.get(path);
}

/** One file of a camera that has several. */
export function MulticamFileRow({
  path,
  busy,
  onRemove,
}: {
  path: string;
  busy: boolean;
  onRemove: () => void;
}) {
  const seconds = useFileDuration(path);
  const name = basename(path);
  return (
    <li className={styles.file}>
      <span className={styles.name} title={path}>
        {name}
      </span>
      {seconds !== undefined && <time className="num">{fmtLength(seconds)}</time>}
      <Button
        look="icon"
        aria-label={`Remove ${name}`}
        title="Remove this file"
        disabled={busy}
        onClick={onRemove}
      >
        <IconX size={12} />
      </Button>
    </li>
  );
}
