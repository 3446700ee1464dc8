/*
 * Runs the application with no variables of the caller's own.
 */
import { runApplication } from './run-application.ts';

await runApplication();
