/** An AppleScript that runs a command as administrator; macOS asks the user for his password. */
export function administratorScript(program: string, ...rest: string[]): string {
  const command = [quoteForShell(program), ...rest].join(' ');
  return `do shell script ${JSON.stringify(command)} with administrator privileges`;
}

export function quoteForShell(text: string): string {
  return `'${text.replaceAll("'", `'\\''`)}'`;
}
