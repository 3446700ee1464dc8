/*
 * Fills the main sample project from its logo to its billing, by calling the other sample files
 * one after another. The sequence of the calls follows what needs what, while clock.back gives
 * each part its own age, so the ages do not run in step with the code. Designs come before the
 * rules and the snapshot that refer to them, and test cases before the executions that look up
 * their sections.
 */
import type { Clock } from '../core/clock.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { takeSnapshot } from '../resources/designs/snapshot-content.ts';
import { addPicture } from '../resources/stored-files.ts';
import { addAutomation } from './automation/automation.ts';
import { addBilling } from './billing.ts';
import { addDesigns, pictureOf } from './designs.ts';
import { addExecutions } from './executions.ts';
import { people } from './people.ts';
import { day } from './projects.ts';
import { addRules } from './rules.ts';
import { addTestCases, writtenTestCases } from './test-cases.ts';
import { addWebAutomation } from './web/web-automation.ts';

/** An app for night journeys, tested by people who write in three languages. */
export function fillDalmuri(db: Records, clock: Clock, project: Project, testedSite: string): void {
  // addScreens looks for the Android app by the package name of dalmuriBuild, so this has to be
  // the same name.
  const appIdentifier = 'example.dalmuri.app';
  db.projects.change(project, {
    logoKey: addPicture(db, project, people.emma.id, 'image/webp', pictureOf('logo')).key,
    androidPackage: appIdentifier,
    iosBundleId: appIdentifier,
    webUrl: 'https://dalmuri.example',
  });
  const app = { projectId: project.id, name: 'Dalmuri', appIdentifier };
  // Both apps are stored before addAutomation runs; addScreens throws when the Android one is
  // absent.
  clock.back(40 * day, () => {
    db.mobileApps.add({ ...app, platform: 'ANDROID', launchActivity: '.MainActivity' });
    db.mobileApps.add({ ...app, platform: 'IOS', launchActivity: null });
  });

  // Rules point at designs by ids made from screen names, so the designs go in first.
  clock.back(58 * day, () => addDesigns(db, project));
  clock.back(57 * day, () => addRules(db, project));
  clock.back(55 * day, () => addTestCases(db, project, people.seoyeon.id, writtenTestCases('start.ko.md')));
  clock.back(53 * day, () => addTestCases(db, project, people.emma.id, writtenTestCases('booking.en.md')));
  clock.back(51 * day, () => addTestCases(db, project, people.haruto.id, writtenTestCases('journey.ja.md')));
  clock.back(40 * day, () => addTestCases(db, project, people.haruto.id, writtenTestCases('phone.en.md')));
  clock.back(12 * day, () => addTestCases(db, project, people.emma.id, writtenTestCases('web.en.md')));
  addAutomation(db, clock, project);
  addExecutions(db, project, clock);
  clock.back(2 * day, () => addWebAutomation(db, clock, project, testedSite));
  // Older than the web automation above although it is added later; it needs nothing but the
  // designs and their tags.
  clock.back(9 * day, () => addSnapshot(db, project));
  addBilling(db, clock, project);

  // Sent a day ago and open for ten more days, so it is still pending whenever the sample is made.
  db.invitations.add({
    projectId: project.id,
    email: 'minjun.lee@dalmuri.example',
    role: 'EDITOR',
    status: 'PENDING',
    deliveryStatus: 'SENT',
    lastDeliveredAt: clock.iso(-day),
    lastDeliveryError: null,
    expiresAt: clock.iso(10 * day),
  });
}

/**
 * Goes from the tag to its links and from the links to the designs. By the table in designs.ts
 * these are the seven screens tagged booking, from search to confirmed; a screen that gains the
 * tag there joins the snapshot too.
 */
function addSnapshot(db: Records, project: Project): void {
  const tags = db.tags.where({ projectId: project.id, name: 'booking' }).all();
  const tagged = db.designTags.where({ tagId: tags.map((tag) => tag.id) }).values('designId');
  const designs = db.designs.where({ id: tagged }).all();
  takeSnapshot(db, project, { id: project.userId }, 'Booking before 2.4', designs, tags);
}
