import type { Row, TableRules } from '../core/table.ts';

export type User = Row & { email: string; name: string; profileImageUrl: string | null };

/** A user token; it opens everything that its user may do. */
export type Session = Row & { token: string; userId: string; expiresAt: string };

/** What the sign-in page hands to the browser; the desktop exchanges it for a session once. */
export type LoginCode = Row & {
  code: string;
  userId: string;
  challenge: string;
  state: string;
  callbackPort: number;
  expiresAt: string;
};

/** A finished write under a key of its client, kept to be answered again. */
export type Receipt = Row & { owner: string; key: string; content: unknown; status: number; data: unknown };

export const users: TableRules<User> = { prefix: 'usr', indexed: ['email'] };
export const sessions: TableRules<Session> = {
  prefix: 'ses',
  belongsTo: { userId: 'users' },
  indexed: ['token'],
};
export const loginCodes: TableRules<LoginCode> = {
  prefix: 'lgc',
  belongsTo: { userId: 'users' },
  indexed: ['code'],
};
export const receipts: TableRules<Receipt> = { prefix: 'rcp', indexed: ['key'] };
