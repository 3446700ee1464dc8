import { statusOf } from '../../transport/request-failure.ts';
import { isStaleVersion } from '../writes/is-stale-version.ts';
import { fetchDesignGraphSnapshot } from './design-graph.ts';

/**
 * Sends what names designs. When the service refuses it, somebody may have deleted some of them since: no screen shows
 * these any more, so it is sent again without them.
 */
export async function sendLivingDesigns<Result>(
  projectId: string,
  designIds: readonly string[],
  send: (isLiving: (designId: string) => boolean) => Promise<Result>,
): Promise<Result> {
  try {
    return await send(() => true);
  } catch (error) {
    const isRefused = [400, 404, 409].includes(statusOf(error) ?? 0) && !isStaleVersion(error);
    if (!isRefused || designIds.length === 0) throw error;
    const graph = (await fetchDesignGraphSnapshot(projectId).catch(() => undefined))?.data;
    const living = new Set(graph?.designs.map(({ id }) => id));
    const isLiving = (id: string) => living.has(id);
    if (!graph?.complete || designIds.every(isLiving)) throw error;
    return send(isLiving);
  }
}
