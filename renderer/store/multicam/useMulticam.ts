import { create } from 'zustand';
import { appendCameras, type RigEdit, removeCamera } from '../../lib/multicam/cameraRig.ts';

interface MulticamState {
  /** One file for each camera, in rig order. */
  cameras: readonly string[];
  setCameras(paths: readonly string[]): void;
  /** Both answer why they refused, or null. */
  addCameras(paths: readonly string[]): string | null;
  removeCamera(index: number): string | null;
}

/** The cameras of one recorded session. */
export const useMulticam = create<MulticamState>((set, get) => {
  const take = ({ paths, error }: RigEdit): string | null => {
    if (!error) set({ cameras: paths });
    return error ?? null;
  };
  return {
    cameras: [],
    setCameras: (paths) => set({ cameras: [...new Set(paths)] }),
    addCameras: (paths) => take(appendCameras(get().cameras, paths)),
    removeCamera: (index) => take(removeCamera(get().cameras, index)),
  };
});
