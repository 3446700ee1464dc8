import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';

/** The content of a file that the system refuses to read. Root, as whom tests may run, can read every other. */
export const refused = 'refused';

const read = fs.readFileSync;
fs.readFileSync = ((...options: Parameters<typeof read>) => {
  const content = read(...options);
  if (String(content) === refused)
    throw Object.assign(new Error('EACCES: permission denied'), { code: 'EACCES' });
  return content;
}) as typeof read;
syncBuiltinESMExports();
