import { type Describe, loadFaceDescriptor } from './faceDescriptor.ts';
import { type FaceDetector, loadFaceDetector } from './faceDetector.ts';
import { type FitMesh, loadFaceMesh } from './faceMesh.ts';

export interface FaceModels extends FaceDetector {
  fitMesh: FitMesh;
  describe: Describe;
}

let loaded: Promise<FaceModels> | undefined;

/** Loaded once in each thread. Await each call before the next: they share the arrays that hold their pictures. */
export function faceModels(): Promise<FaceModels> {
  loaded ??= (async () => ({
    ...(await loadFaceDetector()),
    fitMesh: await loadFaceMesh(),
    describe: await loadFaceDescriptor(),
  }))();
  return loaded;
}
