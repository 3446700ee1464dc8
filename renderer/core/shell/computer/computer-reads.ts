/** Reads of this computer cross the bridge, which works offline too; a failure shows until the next read. */
export const COMPUTER_READ = { networkMode: 'always' } as const;

export const computerKeys = {
  devices: ['computer', 'devices'],
  diagnostics: ['computer', 'diagnostics'],
  update: ['computer', 'update'],
  facts: ['computer', 'facts'],
};
