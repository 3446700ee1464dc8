import { apiClient, desktopApiClient } from '../transport/api-client.ts';
import type { SendRequest } from '../transport/api-request.ts';
import { milestoneRequests } from './milestones/milestone-requests.ts';
import { projectRequests } from './projects/project-requests.ts';
import { serviceCalls } from './service-calls.ts';
import { testCaseRequests } from './test-cases/test-case-requests.ts';

/** The requests that screens of both clients share; each gives the reply's whole body. */
export function createApiService(client: SendRequest) {
  const calls = serviceCalls(client);
  return { ...projectRequests(calls), ...testCaseRequests(calls), ...milestoneRequests(calls) };
}

/** Over the client of the web-service screens. */
export const apiService = createApiService(apiClient);

/** Over the desktop's own client. */
export const desktopApiService = createApiService(desktopApiClient);
