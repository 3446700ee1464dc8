import { spawn } from 'node:child_process';

/** Runs commands side by side, each one's output in one piece, and answers those that failed. */
export async function runTogether(commands: string[][]): Promise<string[]> {
  const codes = await Promise.all(commands.map(run));
  return commands.filter((_, index) => codes[index] !== 0).map((command) => command.join(' '));
}

function run([program = '', ...rest]: string[]): Promise<number | null> {
  const child = spawn(program, rest, { shell: process.platform === 'win32' });
  const output: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (part) => output.push(part));
  return new Promise((resolve) => {
    child.on('close', (code) => {
      process.stdout.write(Buffer.concat(output));
      resolve(code);
    });
  });
}
