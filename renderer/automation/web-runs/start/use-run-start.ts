import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import type { WebRunStartRequest } from '../../../../shared/contracts/web-runs/web-run-state.ts';
import { invalidate } from '../../../core/data/cached-views.ts';
import { NativeWebStartError, nativeWebRunPort } from '../../../core/data/web-runs/native-web-run-port.ts';
import { nativeWebRunKeys, webRunKeys } from '../../../core/data/web-runs/web-run-keys.ts';

type Options = { onStarted: (runId: string) => void; onFailed: () => void };

/** Starts one run at a time. Once its dialog has closed, the outcome is not reported any more. */
export function useRunStart({ onStarted, onFailed }: Options) {
  const client = useQueryClient();
  const [isStarting, setIsStarting] = useState(false);
  const [errorCode, setErrorCode] = useState<string | null>(null);
  const isUnderWay = useRef(false);
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  /** Answers whether it has begun. */
  async function start(request: WebRunStartRequest): Promise<boolean> {
    if (isUnderWay.current) return false;
    isUnderWay.current = true;
    setIsStarting(true);
    setErrorCode(null);
    try {
      const state = await nativeWebRunPort.start(request);
      if (!isShown.current) return true;
      void invalidate(client, webRunKeys.project(request.projectId), nativeWebRunKeys.all);
      if (state.errorCode) throw new NativeWebStartError(state.errorCode);
      if (state.projectId !== request.projectId || !state.runId)
        throw new NativeWebStartError('START_FAILED');
      onStarted(state.runId);
      return true;
    } catch (error) {
      if (!isShown.current) return false;
      setErrorCode(error instanceof NativeWebStartError ? error.code : 'START_FAILED');
      onFailed();
      return false;
    } finally {
      isUnderWay.current = false;
      setIsStarting(false);
    }
  }

  async function stop() {
    try {
      await nativeWebRunPort.stop();
    } catch {
      setErrorCode('START_FAILED');
    }
  }

  return { isStarting, errorCode, start, stop, forgetError: () => setErrorCode(null) };
}

export type RunStart = ReturnType<typeof useRunStart>;
