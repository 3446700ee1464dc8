/** The element class of a part of the execution settings, by the name that it has in the code. */
export function projectExecutionSettingsClass(name: string): string {
  const element = name.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`);
  return `vostrel-project-execution-settings__${element}`;
}
