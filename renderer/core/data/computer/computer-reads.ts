/**
 * Reads of this computer cross the bridge, which works offline too; a failure shows until the next read. The network
 * coming back still counts as a reason to look again: phones are reached over it as well.
 */
export const COMPUTER_QUERY_OPTIONS = { networkMode: 'always', refetchOnReconnect: true } as const;

export const computerKeys = {
  devices: ['computer', 'devices'],
  diagnostics: ['computer', 'diagnostics'],
  update: ['computer', 'update'],
  facts: ['computer', 'facts'],
};
