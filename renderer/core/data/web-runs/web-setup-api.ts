import { z } from 'zod';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import {
  WebEnvironment,
  WebEnvironmentConfig,
} from '../../../../shared/contracts/web-runs/web-environment.ts';
import { WebExecutionSetup } from '../../../../shared/contracts/web-runs/web-execution-setup.ts';
import { api } from '../service-calls.ts';
import { parseReply } from './parse-reply.ts';

const WebEnvironmentCreateRequest = z.strictObject({
  recordId: ScopeId,
  /** Chosen by the page, so that a repeated request makes no second environment. */
  id: z.uuid(),
  config: WebEnvironmentConfig,
});
export type WebEnvironmentCreateRequest = z.infer<typeof WebEnvironmentCreateRequest>;

const WebEnvironmentUpdateRequest = z.strictObject({
  recordId: ScopeId,
  expectedVersion: z.int().min(1),
  config: WebEnvironmentConfig,
  /** Takes the environment out of new runs. */
  disabled: z.boolean(),
});
export type WebEnvironmentUpdateRequest = z.infer<typeof WebEnvironmentUpdateRequest>;

const WebEnvironmentUpdateReply = z.strictObject({ environment: WebEnvironment, disabled: z.boolean() });

const setupPath = (projectId: string) => `/projects/${encodeURIComponent(projectId)}/web-execution-setup`;

export type WebSetupPlace = {
  recordId: string;
  environmentId: string;
  /** Only script versions before this one. */
  beforeVersion?: number | undefined;
};

export const fetchWebExecutionSetup = (
  projectId: string,
  { recordId, environmentId, beforeVersion }: WebSetupPlace,
  signal?: AbortSignal,
) => {
  const query = { recordId, environmentId: environmentId || undefined, beforeVersion };
  return parseReply(WebExecutionSetup, api.get(setupPath(projectId), query, { signal }));
};

export async function createWebEnvironment(projectId: string, request: WebEnvironmentCreateRequest) {
  const body = WebEnvironmentCreateRequest.parse(request);
  return parseReply(WebEnvironment, api.post(setupPath(projectId), body));
}

export async function updateWebEnvironment(
  projectId: string,
  environmentId: string,
  request: WebEnvironmentUpdateRequest,
) {
  const body = WebEnvironmentUpdateRequest.parse(request);
  const path = `${setupPath(projectId)}/environments/${encodeURIComponent(environmentId)}`;
  return parseReply(WebEnvironmentUpdateReply, api.patch(path, body));
}
