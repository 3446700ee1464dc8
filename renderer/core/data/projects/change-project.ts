import type { QueryClient } from '@tanstack/react-query';
import { updateRecord } from '../writes/record-writes.ts';
import type { Project, ProjectUpdateInput } from './project-records.ts';
import type { projectRequests } from './project-requests.ts';

type Service = Pick<ReturnType<typeof projectRequests>, 'updateProject'>;

/** Changes the project's own record, over whichever client the screen uses. */
export const changeProject = (
  client: QueryClient,
  service: Service,
  projectId: string,
  input: ProjectUpdateInput,
): Promise<Project> =>
  updateRecord(
    client,
    { group: `project ${projectId}` },
    projectId,
    input,
    async (change) => (await service.updateProject(projectId, change)).data,
  );
