type ScreenCommand =
  | 'getPageSource'
  | 'getScreenshot'
  | 'getWindowRect'
  | 'getOrientation'
  | 'getCurrentPackage'
  | 'getActiveAppInfo'
  | 'getAlertText'
  | 'activateApp'
  | 'back'
  | 'findElements'
  | 'performActions'
  | 'releaseActions'
  | 'updateSettings'
  | 'getSettings';

type ElementCommand =
  | 'getText'
  | 'getAttribute'
  | 'elementDisplayed'
  | 'elementEnabled'
  | 'getElementRect'
  | 'findElementsFromElement'
  | 'click'
  | 'setValue'
  | 'clear';

/** What a phone can be told within a session, under the names that the automation server uses. */
export type CommandName = ScreenCommand | ElementCommand;
