import axios from 'axios';
import { desktopBridgeAdapter } from './desktop-bridge-adapter.ts';
import { writeQuery } from './request-options.ts';

/** The client of the desktop-only services: each failure reaches the caller as it came. */
export const desktopApiClient = axios.create({
  baseURL: '/api',
  adapter: desktopBridgeAdapter,
  paramsSerializer: { serialize: writeQuery },
});
