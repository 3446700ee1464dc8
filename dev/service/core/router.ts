import type { Route } from './routes.ts';

export type Found = { route: Route; params: Record<string, string> };

/** Finds the route of a request. Plain segments win over parameters, whatever the order of the list. */
export class Router {
  readonly #routes: Route[];

  constructor(routes: Route[]) {
    const parameters = (route: Route) => route.path.split('/').filter((part) => part.startsWith(':')).length;
    this.#routes = routes.toSorted((one, other) => parameters(one) - parameters(other));
  }

  find(method: string, path: string): Found | undefined {
    for (const route of this.#routes) {
      const params = route.method === method ? matchPath(route.path, path) : undefined;
      if (params) return { route, params };
    }
    return undefined;
  }
}

/** The parameters with which a pattern makes this path. */
export function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const wanted = pattern.split('/');
  const given = path.split('/');
  if (wanted.length !== given.length) return undefined;
  const params: Record<string, string> = {};
  for (const [index, part] of wanted.entries()) {
    const value = given[index] ?? '';
    if (part.startsWith(':') && value) params[part.slice(1)] = decodeURIComponent(value);
    else if (part !== value) return undefined;
  }
  return params;
}
