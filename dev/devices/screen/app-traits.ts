/** How the sample app was made, and what its developers made of it. */
export type AppTraits = {
  /** Says how its screens are described. On an iPhone, all but `views` is UIKit. */
  madeWith: 'views' | 'compose' | 'react-native' | 'flutter' | 'uikit';
  /** Whether its elements have identifiers for tests, which the classic views have in any case. */
  hasTestIds: boolean;
  /** Whether bars that lie over a list are described before it, as by apps that sort by place, and not after it. */
  listsBarsFirst: boolean;
  /** Whether the system asks for a permission as soon as the app starts, until it is answered. */
  asksAtStart: boolean;
  /** Whether something always moves, so that the driver waits in vain for the app to rest. */
  neverRests: boolean;
};

export const ordinaryTraits: AppTraits = {
  madeWith: 'views',
  hasTestIds: false,
  listsBarsFirst: false,
  asksAtStart: false,
  neverRests: false,
};
