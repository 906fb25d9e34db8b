// A web worker that transcodes KTX2 textures to a format that the GPU supports.
import basisSource from 'three/addons/libs/basis/basis_transcoder.js?raw';
import basisBinary from 'three/addons/libs/basis/basis_transcoder.wasm?url';
import { KTX2Loader } from 'three/addons/loaders/KTX2Loader.js';

type Basis = (module: object) => Promise<unknown>;
/** The library's worker code expects these as globals, because it is meant to be pasted behind their text. */
interface WorkerParts {
  readonly EngineFormat: object;
  readonly EngineType: object;
  readonly TranscoderFormat: object;
  readonly BasisFormat: object;
  readonly BasisWorker: () => void;
}
const { EngineFormat, EngineType, TranscoderFormat, BasisFormat, BasisWorker } =
  KTX2Loader as unknown as WorkerParts;
const basis: Basis = new Function(`${basisSource}; return BASIS;`)();

Object.assign(globalThis, {
  _EngineFormat: EngineFormat,
  _EngineType: EngineType,
  _TranscoderFormat: TranscoderFormat,
  _BasisFormat: BasisFormat,
  BASIS: (module: object) => basis(Object.assign(module, { locateFile: () => basisBinary })),
});
BasisWorker();
