type ScreenCommand =
  | 'getPageSource'
  | 'getScreenshot'
  | 'getWindowRect'
  | 'getOrientation'
  | 'getCurrentPackage'
  | 'getActiveAppInfo'
  | 'activateApp'
  | 'back'
  | 'findElements'
  | 'performActions'
  | 'releaseActions';

type ElementCommand =
  'getText' | 'elementDisplayed' | 'elementEnabled' | 'getElementRect' | 'click' | 'setValue';

/** What a phone can be told within a session, under the names that the automation server uses. */
export type CommandName = ScreenCommand | ElementCommand;
