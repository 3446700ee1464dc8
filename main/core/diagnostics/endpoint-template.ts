/** Words of the routes that a diagnosis may show; anything else could be somebody's identifier. */
const knownSegments = new Set(
  `
    api checkpoint asset-plan asset-batches exploration-recovery waiting-recovery resume-runtime
    model-probes lookup settle progress stop-recovery presign mobile-automation agents
    discovery-runs projects logo auto app-discovery runs lease checkpoints decisions observations
    actions dispatch complete interactions answer expire cleanup runtime cancel assets generate
    finalize apply settlement resume images upload session appium sessions capabilities source
    screenshot execute sync element elements click value rect timeouts recovery resolve artifacts
    uploads commit
  `
    .trim()
    .split(/\s+/),
);

/** The path with an `:id` for whatever may identify somebody or something. */
export function endpointTemplate(path: string): string {
  return path
    .split('/')
    .map((segment) => (segment === '' || knownSegments.has(segment) ? segment : ':id'))
    .join('/')
    .slice(0, 180);
}
