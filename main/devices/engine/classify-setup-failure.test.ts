/*
 * Checks which code the output of an outside tool is turned into, and that the stage is passed
 * through.
 */
import { expect, test } from 'vitest';
import { classifySetupFailure } from './classify-setup-failure.ts';

// "Certificate" with a capital shows that case does not matter there. ENOSPC matches no pattern
// and so gets the fallback.
test.each([
  ['Error: listen EADDRINUSE: address already in use 127.0.0.1:4723', 'PORT_IN_USE'],
  ['npm error code EACCES', 'PERMISSION_DENIED'],
  ['npm error network getaddrinfo ENOTFOUND registry.npmjs.org', 'NETWORK_UNAVAILABLE'],
  ['npm error self-signed Certificate in certificate chain', 'NETWORK_UNAVAILABLE'],
  ['npm error code EBADENGINE', 'NODE_UNSUPPORTED'],
  ['npm error nospc ENOSPC: no space left on device', 'ENGINE_INSTALL_FAILED'],
])('"%s" means %s', (output, code) => {
  const failure = classifySetupFailure('ENGINE', output, 'ENGINE_INSTALL_FAILED');
  expect(failure).toMatchObject({ code, stage: 'ENGINE' });
});
