/** The budget of one discovery run. */
export const DISCOVERY_LIMITS = Object.freeze({
  activeMs: 1_800_000,
  screens: 80,
  actions: 150,
  modelCalls: 170,
  decisionCalls: 150,
  assetCalls: 20,
  observations: 600,
  assetChunks: 230,
  /** How long an observation stays usable. */
  observationTtlMs: 60_000,
  candidates: 200,
  imageBytes: 2_097_152,
  /** All images of one model request together. */
  requestImageBytes: 4_194_304,
  /** The JSON text of one record. */
  metadataBytes: 524_288,
  chunkScreens: 20,
  chunkTransitions: 30,
  chunkTestCases: 20,
  stepsPerCase: 30,
  waitMinMs: 250,
  waitMaxMs: 3000,
  userWaitMs: 1_800_000,
});
