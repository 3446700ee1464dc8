import type { Row, TableRules } from '../core/table.ts';

/** A place for bytes: reserved by a client of the API, filled at the object store, then confirmed. */
export type StoredFile = Row & {
  key: string;
  userId: string;
  projectId: string | null;
  contentType: string;
  size: number;
  checksumSha256: string;
  status: 'RESERVED' | 'RECEIVED' | 'STORED';
  idempotencyKey: string;
  expiresAt: string;
};

export type FileContent = Row & { fileId: string; base64: string };

export const files: TableRules<StoredFile> = {
  prefix: 'fil',
  belongsTo: { projectId: 'projects' },
  indexed: ['key', 'idempotencyKey'],
};
/** Apart from the files, so that looking for a file reads no pictures. */
export const fileContents: TableRules<FileContent> = { prefix: 'fct', belongsTo: { fileId: 'files' } };
