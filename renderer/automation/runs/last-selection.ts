/*
 * Reads and writes page storage under keys made from server, user and, for runs, project, so that
 * each project keeps its own last run.
 */
import { readStored, writeStored } from '../../core/session/page-storage.ts';
import type { DesktopScope } from '../../core/transport/desktop-scope.ts';

/** Remembers the project and the run that were open last, until the user signs out. */
export function lastSelection({ serverUrl, userId }: DesktopScope) {
  const prefix = `vostrel:execution:${JSON.stringify([serverUrl, userId])}`;
  const runKey = (projectId: string) => `${prefix}:run:${projectId}`;
  return {
    readProject: () => readStored(`${prefix}:project`) ?? '',
    // Without a project nothing is read.
    readRun: (projectId: string) => (projectId && readStored(runKey(projectId))) || '',
    keepProject: (projectId: string) => writeStored(`${prefix}:project`, projectId),
    // Keeping a run also makes its project the last one.
    keepRun(projectId: string, runId: string) {
      writeStored(runKey(projectId), runId);
      writeStored(`${prefix}:project`, projectId);
    },
  };
}
