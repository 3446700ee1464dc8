import { useState } from 'react';
import {
  readWebGenerationPointer,
  removeWebGenerationPointer,
  type WebGenerationPointer,
  type WebGenerationScope,
  webGenerationPointerKey,
  writeWebGenerationPointer,
} from '../../../core/data/web-runs/web-generation-pointer.ts';

/** Remembers the latest generation of a scope after the dialog or the page was closed, but not after the window. */
export function useGenerationPointer(scope: WebGenerationScope | undefined) {
  const scopeKey = scope ? webGenerationPointerKey(scope) : '';
  const [kept, setKept] = useState({
    scopeKey: '',
    pointer: null as WebGenerationPointer | null,
    isStored: true,
  });
  if (kept.scopeKey !== scopeKey) {
    const pointer = scope ? readWebGenerationPointer(sessionStorage, scope) : null;
    setKept({ scopeKey, pointer, isStored: true });
  }

  return {
    scopeKey,
    pointer: kept.scopeKey === scopeKey ? kept.pointer : null,
    isStored: kept.isStored,
    keep: (pointer: WebGenerationPointer) =>
      setKept({ scopeKey, pointer, isStored: writeWebGenerationPointer(sessionStorage, pointer) }),
    drop: (dropped: WebGenerationPointer) => {
      removeWebGenerationPointer(sessionStorage, dropped.scope, dropped.idempotencyKey);
      setKept((now) =>
        now.pointer?.idempotencyKey === dropped.idempotencyKey ? { ...now, pointer: null } : now,
      );
    },
  };
}
