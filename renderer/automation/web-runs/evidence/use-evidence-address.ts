import { useCallback, useEffect, useState } from 'react';
import { mostBehindMs, serviceNow } from '../../../../shared/contracts/service-time.ts';
import type { WebEvidenceAccess } from '../../../../shared/contracts/web-runs/web-evidence.ts';
import { fetchWebEvidenceAccess } from '../../../core/data/web-runs/web-run-api.ts';
import { repeatPassing } from '../../../core/data/writes/repeat-passing.ts';
import { useNextMoment } from '../../evidence/use-next-moment.ts';

const longestLife = 61_000;
const renewalLead = 2000;
const shortestWait = 1000;

type Picture = { projectId: string; runId: string; artifactId: string | undefined };
type Address = WebEvidenceAccess & { accessKey: string };

/**
 * Keeps the signed address of a picture fresh while the picture may be seen. An address expires within a minute;
 * another `accessKey` requests a new one at once.
 */
export function useEvidenceAddress(
  { projectId, runId, artifactId }: Picture,
  accessKey: string,
  isAllowed: boolean,
) {
  const [address, setAddress] = useState<Address>();
  const [isFailed, setIsFailed] = useState(false);
  useNextMoment(address ? [address.expiresAt] : []);

  useEffect(() => {
    if (!isAllowed || !artifactId) return undefined;
    const cycle = new AbortController();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const renew = async () => {
      try {
        const access = await repeatPassing(() =>
          fetchWebEvidenceAccess(projectId, runId, artifactId, cycle.signal),
        );
        const remaining = checkAccess(access, artifactId);
        if (cycle.signal.aborted) return;
        setAddress({ ...access, accessKey });
        timer = setTimeout(renew, Math.max(shortestWait, remaining - renewalLead));
      } catch {
        if (cycle.signal.aborted) return;
        setAddress(undefined);
        setIsFailed(true);
      }
    };
    void renew();
    return () => {
      cycle.abort();
      clearTimeout(timer);
      setAddress(undefined);
      setIsFailed(false);
    };
  }, [projectId, runId, artifactId, accessKey, isAllowed]);

  const refuse = useCallback(() => {
    setAddress(undefined);
    setIsFailed(true);
  }, []);
  const isShown = isAllowed && !isFailed && address?.accessKey === accessKey && remainingLife(address) > 0;
  return { url: isShown ? address.url : undefined, isFailed, refuse };
}

const remainingLife = ({ expiresAt }: WebEvidenceAccess) => Date.parse(expiresAt) - serviceNow();

/**
 * Answers how long the address is still valid. Refuses one that isn't encrypted, belongs to another picture or lives
 * too long.
 */
function checkAccess(access: WebEvidenceAccess, artifactId: string): number {
  const remaining = remainingLife(access);
  const isSound =
    new URL(access.url).protocol === 'https:' &&
    access.artifactId === artifactId &&
    remaining > 0 &&
    remaining <= longestLife + mostBehindMs;
  if (!isSound) throw new Error('INVALID_EVIDENCE_ACCESS');
  // On a computer whose clock is behind it would seem to last longer than it does.
  return Math.min(remaining, longestLife);
}
