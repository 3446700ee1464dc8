import { expect, test } from 'vitest';
import { LoginPrivacyGate } from './login-privacy-gate.ts';

test('Nothing gets out during a login, nor what was begun before one', async () => {
  let checks = 0;
  const gate = new LoginPrivacyGate(async () => {
    checks += 1;
  });
  const read = () => gate.read(async () => 'page');
  await expect(read()).rejects.toThrow('LOGIN_PRIVACY_REQUIRED');
  await expect(gate.completeLogin(() => false)).rejects.toThrow('LOGIN_PRIVACY_REQUIRED');
  await expect(gate.completeLogin(() => gate.enterLogin() ?? true)).rejects.toThrow('OUTPUT_SUPERSEDED');
  await gate.completeLogin(() => true);
  checks = 0;
  await expect(read()).resolves.toBe('page');
  expect(checks).toBe(2);

  const superseded = gate.read(async () => {
    gate.enterLogin();
    await gate.completeLogin(() => true);
  });
  await expect(superseded).rejects.toThrow('OUTPUT_SUPERSEDED');
  await expect(read()).resolves.toBe('page');
  gate.end();
  await expect(read()).rejects.toThrow('LOGIN_PRIVACY_REQUIRED');
  await expect(gate.completeLogin(() => true)).rejects.toThrow('EXECUTION_ENDED');
});
