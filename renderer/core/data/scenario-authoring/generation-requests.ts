import { z } from 'zod';
import { requireData } from '../../transport/require-data.ts';
import type { ScenarioVersion } from '../mobile-runs/mobile-run-records.ts';
import { runShapes } from '../mobile-runs/run-shapes.ts';
import { api } from '../service-calls.ts';
import {
  type AcceptRequest,
  type GenerationRequest,
  GenerationSetup,
  ScenarioGeneration,
} from './generation-records.ts';

const base = '/mobile-automation/scenario-generations';
const pathOf = (generationId: string) => `${base}/${encodeURIComponent(generationId)}`;

export async function listScenarioGenerations(projectId: string, testCaseId: string, signal?: AbortSignal) {
  const options = { signal, shape: GenerationSetup };
  return requireData((await api.get<GenerationSetup>(base, { projectId, testCaseId }, options)).data);
}

export async function getScenarioGeneration(projectId: string, generationId: string, signal?: AbortSignal) {
  const options = { signal, shape: ScenarioGeneration };
  return requireData((await api.get<ScenarioGeneration>(pathOf(generationId), { projectId }, options)).data);
}

export async function createScenarioGeneration(body: GenerationRequest) {
  const options = { shape: ScenarioGeneration };
  return requireData((await api.post<ScenarioGeneration>(base, body, options)).data);
}

const acceptedShape = z.looseObject({ scenario: runShapes.version });

/** Saves a candidate as a new version of the test case's scenario. */
export async function acceptScenarioGeneration({ generationId, ...body }: AcceptRequest) {
  const path = `${pathOf(generationId)}/accept`;
  const reply = await api.post<{ scenario: ScenarioVersion }>(path, body, { shape: acceptedShape });
  return requireData(reply.data).scenario;
}
