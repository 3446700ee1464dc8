import { buildPublicUrl } from '../public-url.ts';

/** Where the web service shows a run, to be shared with others. */
export function runPageUrl(projectId: string, runId: string): Promise<string> {
  const [project, run] = [projectId, runId].map(encodeURIComponent);
  return buildPublicUrl(`/projects/${project}/runs/${run}`);
}
