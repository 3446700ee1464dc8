import { z } from 'zod';
import { HttpOrigin } from '../../shared/contracts/http-origin.ts';
import { ScopeId } from '../../shared/contracts/primitives.ts';

/** One user's part in a project: with his right to it goes all that this computer keeps for its web runs. */
export const WebProjectScope = z.object({ serverUrl: HttpOrigin, userId: ScopeId, projectId: ScopeId });
export type WebProjectScope = z.infer<typeof WebProjectScope>;

export type EnvironmentScope = WebProjectScope & { environmentId: string };

export const isSameProject = (one: WebProjectScope, other: WebProjectScope) =>
  one.serverUrl === other.serverUrl && one.userId === other.userId && one.projectId === other.projectId;

/** Also true for two versions of the same environment. */
export const isSameEnvironment = (one: EnvironmentScope, other: EnvironmentScope) =>
  isSameProject(one, other) && one.environmentId === other.environmentId;
