import { Suspense, use } from 'react';
import type { ModeRecord } from './modeRecord.ts';

let loading: Promise<ModeRecord> | undefined;

/** The mode isn't offered, so the window's start must not pay for its code. */
function load(): Promise<ModeRecord> {
  loading ??= import('./streetLoaded.tsx').then(({ streetLoaded }) => {
    streetLoaded.install();
    return streetLoaded;
  });
  return loading;
}

interface Props {
  part: 'Screen' | 'ActionBar' | 'ExportRows';
}

function Loaded({ part }: Props) {
  const Part = use(load())[part];
  return Part && <Part />;
}

const WhenLoaded = ({ part }: Props) => (
  <Suspense>
    <Loaded part={part} />
  </Suspense>
);

export const street: ModeRecord = {
  // The loaded record is installed before any of its parts is drawn.
  install() {},
  Screen: () => <WhenLoaded part="Screen" />,
  ActionBar: () => <WhenLoaded part="ActionBar" />,
  ExportRows: () => <WhenLoaded part="ExportRows" />,
};
