import type { QueryClient } from '@tanstack/react-query';
import { isRefusedByService } from '../../transport/is-refused-by-service.ts';
import { invalidateMappingQueries } from '../designs/mapping.ts';

/** After a refusal: somebody may have deleted what was chosen, which then is no longer among the choices. */
export function readChoicesAnew(client: QueryClient, projectId: string, error: unknown): void {
  if (isRefusedByService(error)) void invalidateMappingQueries(client, projectId);
}
