import { options } from './options.ts';
import { profileLayout } from './profile-layout.ts';
import { SingleInstance } from './single-instance.ts';
import { startEarly } from './system-window.ts';

/*
 * Runs the compiled application on the stand-in. The browser takes longest, so it starts before everything else
 * is even loaded, unless another process already has this profile.
 */
const instance = new SingleInstance(profileLayout(options.profile).instance);
if (instance.isFirst) startEarly();

const { loadApplication } = await import('./load-application.ts');
await loadApplication(instance);
