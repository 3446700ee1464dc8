import { requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';
import {
  InheritanceProof,
  type InheritanceRequest,
  InheritanceSelection,
  ValidationProof,
  type ValidationRequest,
  ValidationSelection,
  VersionValidationState,
} from './validation-records.ts';

const pathOf = (versionId: string, subject: 'validation' | 'validation-inheritance') =>
  `/mobile-automation/scenarios/${encodeURIComponent(versionId)}/${subject}`;

export async function getValidationState(projectId: string, versionId: string, signal?: AbortSignal) {
  const options = { signal, shape: VersionValidationState };
  const path = pathOf(versionId, 'validation');
  return requireData((await api.get<VersionValidationState>(path, { projectId }, options)).data);
}

export async function getValidationProof(
  projectId: string,
  versionId: string,
  attemptId: string,
  signal?: AbortSignal,
) {
  const options = { signal, shape: ValidationProof };
  const path = pathOf(versionId, 'validation');
  return requireData((await api.get<ValidationProof>(path, { projectId, attemptId }, options)).data);
}

/** Chooses the version that is repeated, by an attempt that was reviewed. */
export async function submitValidation({ scenarioVersionId, ...body }: ValidationRequest) {
  const path = pathOf(scenarioVersionId, 'validation');
  const reply = await api.post<ValidationSelection>(path, body, { shape: ValidationSelection });
  return requireData(reply.data);
}

type InheritanceQuery = { projectId: string; scenarioVersionId: string; sourceReviewId: string };

/** Asks for the proof by which a version can be chosen without a run of its own. */
export async function getInheritanceProof(
  { scenarioVersionId, ...query }: InheritanceQuery,
  signal?: AbortSignal,
) {
  const path = pathOf(scenarioVersionId, 'validation-inheritance');
  return InheritanceProof.parse((await api.get(path, query, { signal })).data);
}

/** Chooses the version that is repeated, by the review of another one. */
export async function selectInheritance(
  { scenarioVersionId, ...body }: InheritanceRequest,
  signal?: AbortSignal,
) {
  const path = pathOf(scenarioVersionId, 'validation-inheritance');
  return InheritanceSelection.parse((await api.post(path, body, { signal })).data);
}
