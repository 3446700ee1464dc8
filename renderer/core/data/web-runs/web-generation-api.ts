import { z } from 'zod';
import { isNotFound } from '../../errors/is-not-found.ts';
import { requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';
import { parseReply } from './parse-reply.ts';
import {
  type WebGenerationSetup,
  WebScriptGeneration,
  WebScriptGenerationRequest,
} from './web-script-generation.ts';

const generationsPath = (projectId: string, place = '') =>
  `/projects/${encodeURIComponent(projectId)}/web-script-generations${place}`;
const generationPath = (projectId: string, generationId: string) =>
  generationsPath(projectId, `/${encodeURIComponent(generationId)}`);

export async function fetchWebGenerationSetup(
  projectId: string,
  testCaseId: string,
  environmentId: string,
  signal?: AbortSignal,
) {
  const query = { testCaseId, environmentId };
  return requireData((await api.get<WebGenerationSetup>(generationsPath(projectId), query, { signal })).data);
}

/** Never repeated by itself: when the reply is lost, the generation is found by its key. */
export async function createWebScriptGeneration(
  projectId: string,
  request: WebScriptGenerationRequest,
  signal?: AbortSignal,
) {
  const body = WebScriptGenerationRequest.parse(request);
  return parseReply(WebScriptGeneration, api.post(generationsPath(projectId), body, { signal }));
}

export const fetchWebScriptGeneration = (projectId: string, generationId: string, signal?: AbortSignal) =>
  parseReply(WebScriptGeneration, api.get(generationPath(projectId, generationId), undefined, { signal }));

export const cancelWebScriptGeneration = (projectId: string, generationId: string) =>
  parseReply(WebScriptGeneration, api.delete(generationPath(projectId, generationId)));

/** Null while the service knows of no such generation. */
export async function findWebScriptGenerationByKey(
  projectId: string,
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<WebScriptGeneration | null> {
  const path = generationsPath(projectId, `/by-key/${z.uuid().parse(idempotencyKey)}`);
  try {
    return await parseReply(WebScriptGeneration, api.get(path, undefined, { signal }));
  } catch (error) {
    if (isNotFound(error)) return null;
    throw error;
  }
}
