/*
 * Takes a matched route from the request to its answer. The caller, the right to the project, the
 * size and the schemas are checked in turn, and a refusal at any step keeps the route's own work
 * from running. Everything here is synchronous, so the listener can wrap the whole of it in one
 * `atomically` call.
 */
import type { z } from 'zod';
import { identify } from './callers.ts';
import type { Seen } from './faults.ts';
import { read } from './input.ts';
import { once } from './once.ts';
import { type RefusalKey, refuse } from './refusal.ts';
import { projectFor } from './rights.ts';
import type { Found } from './router.ts';
import { Answer, Plain } from './routes.ts';
import type { ServiceContext } from './service-context.ts';

/**
 * 4 MiB, held against the size that the request declared, and only for routes with a `tooLarge`
 * key.
 */
const largestBody = 4_194_304;

/** What every route has in common, in its order: caller, rights, input, idempotency, then the route's own work. */
export function answer(context: ServiceContext, { route, params }: Found, asked: Seen): Answer | Plain {
  const { caller = 'user', right, readOnly, invalid, once: conflict, tooLarge } = route.rules;
  const who = identify(context, caller, asked.token);
  const projectId = projectIn(params, asked);
  // Stays falsy when the route asks for no right or the caller is no user; the agent check below
  // is then skipped.
  const project = right && who.user && projectFor(context.db, who.user, projectId, right, readOnly);
  const isOutside = project && who.agent?.allowedProjects.includes(project.id) === false;
  if (isOutside) refuse(403, 'api.error.forbidden');

  if (tooLarge && asked.size > largestBody) refuse(413, tooLarge);
  const query = known(route.rules.query, asked.query, asked, invalid);
  const body = known(route.rules.body, asked.body, asked, invalid);

  // Wrapped in a function so that `once` can decide whether it runs.
  const work = () => {
    const result = route.answer({
      ...context,
      ...who,
      params,
      query,
      body,
      project,
      headers: asked.headers,
    } as never);
    // A route that returns nothing answers with `null`, because JSON would drop an undefined
    // `data`.
    return result instanceof Answer || result instanceof Plain ? result : new Answer(200, result ?? null);
  };
  // Ties a repeated request to its caller, method and path; the agent's id goes before that of its
  // owner.
  const owner = `${who.agent?.id ?? who.user?.id} ${asked.method} ${asked.path}`;
  return conflict ? once(context.db, owner, asked.body, conflict, work) : work();
}

/**
 * The path wins over the query, and the query over the body.
 */
function projectIn(params: Record<string, string>, { query, body }: Seen): unknown {
  return params.projectId ?? query.projectId ?? (body as { projectId?: unknown } | undefined)?.projectId;
}

/** Input as its schema knows it; what else was sent is noted down. */
function known(schema: z.ZodType | undefined, input: unknown, asked: Seen, invalid?: RefusalKey): unknown {
  if (!schema) return input;
  const result = read(schema, input, invalid ?? 'api.error.validation');
  const names = Object.keys(result as object);
  // `projectId` is not noted, since `projectIn` reads it whether or not the schema names it.
  asked.ignored.push(
    ...Object.keys(input as object).filter((name) => name !== 'projectId' && !names.includes(name)),
  );
  return result;
}
