import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

/** The pages of the application, by the name of their file. */
export type PageName = 'index' | 'consent' | 'web-local-consent';

/** Finds a page's address, exactly as a frame that shows the page reports it. */
export function pageAddress(
  page: PageName,
  rendererFolder: string,
  devServerUrl: string | undefined,
): string {
  if (devServerUrl === undefined) {
    const { href } = pathToFileURL(join(rendererFolder, `${page}.html`));
    // A browser writes the letter of a Windows drive as a capital.
    return href.replace(/^file:\/\/\/[a-z]:/, (drive) => `file:///${drive.charAt(8).toUpperCase()}:`);
  }
  return new URL(page === 'index' ? '' : `${page}.html`, devServerUrl).href;
}
