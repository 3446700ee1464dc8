import { postDesign } from './design-requests.ts';

/** A design that holds nothing but its title and, if any, its tags. */
export async function addDesign(projectId: string, title: string, tagIds: string[] = []) {
  const content = { title, description: null, tagIds, imageUrl: null, imageKey: null };
  return (await postDesign({ ...content, projectId, idempotencyKey: crypto.randomUUID() })).data;
}
