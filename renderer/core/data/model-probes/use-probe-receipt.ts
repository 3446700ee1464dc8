import { useEffect, useState } from 'react';
import { isProbeValid, type ModelProbeReply } from './model-probe.ts';

/** Keeps the proof that the model answers until it expires. */
export function useProbeReceipt() {
  const [receipt, setReceipt] = useState<ModelProbeReply>();
  useEffect(() => {
    if (!receipt) return;
    const timer = setTimeout(() => setReceipt(undefined), receipt.expiresAt - Date.now());
    return () => clearTimeout(timer);
  }, [receipt]);
  return [receipt && isProbeValid(receipt) ? receipt : undefined, setReceipt] as const;
}
