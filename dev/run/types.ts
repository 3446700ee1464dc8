/*
 * Type-checks three configurations side by side, as part of the tests or, when run directly, with
 * the number of failed ones as exit code.
 */
import { runTogether } from './run-together.ts';

export const typeChecks = ['main', 'page', 'dev'].map((room) => ['tsc', '-p', `tsconfig.${room}.json`]);

if (import.meta.main) process.exitCode = (await runTogether(typeChecks)).length;
