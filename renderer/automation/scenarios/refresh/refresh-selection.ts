import { isProbeValid, type ModelProbeReply } from '../../../core/data/model-probes/model-probe.ts';

/** The model and the screens for refreshes, as chosen in the panel around the setting. */
export type RefreshSelection = {
  model: string;
  /** The collected screens; absent while none are chosen. */
  mappingRef: string | undefined;
  /** Proves that the model answers. */
  receipt: ModelProbeReply | undefined;
};

/** What the service needs to turn refreshes on; undefined while part of it is missing. */
export function completeSelection({ model, mappingRef, receipt }: RefreshSelection) {
  if (!mappingRef || !receipt || receipt.model !== model || !isProbeValid(receipt)) return undefined;
  return { model, mappingRef, probeId: receipt.probeId };
}
