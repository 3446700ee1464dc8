type FindRoute = (address: string) => Promise<string>;

let find: FindRoute = async () => 'DIRECT';

/**
 * The way that the system has its programs take to an address, as browsers write it: `PROXY name:8080;DIRECT`. It is for
 * tools of others, which don't know the system's proxies; what this application sends itself takes it by `outsideFetch`.
 */
export const outsideRoute: FindRoute = (address) => find(address);

/** Has the desktop shell find it. */
export function findRoutesBy(findRoute: FindRoute): void {
  find = findRoute;
}
