type Frame = { readonly url: string };

/** What the desktop shell tells about the origin of a page's request. */
export type RequestOrigin = {
  readonly sender: unknown;
  /** None once the frame has navigated or is gone. */
  readonly senderFrame: Frame | null;
};

type Page = { readonly mainFrame: Frame };

/** Whether a request comes from this page's main frame while it shows the expected address. */
export function comesFromPage(origin: RequestOrigin, page: Page | undefined, address: string): boolean {
  if (page === undefined || origin.sender !== page) return false;
  return origin.senderFrame === page.mainFrame && origin.senderFrame.url === address;
}
