import { buildIfChanged } from '../../dev/build/build-if-changed.ts';

/** Journeys run on the compiled application, as users do. */
export default buildIfChanged;
