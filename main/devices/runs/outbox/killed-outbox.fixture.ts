import { finalRecord, localAttempt, owner, record } from './outbox-records.fixture.ts';
import { SqliteResultOutbox } from './sqlite-result-outbox.ts';

/** Finishes one attempt and dies in the middle of the next, whose first event has been sent. */
const [path = ''] = process.argv.slice(2);
const outbox = await SqliteResultOutbox.open(path, owner);
outbox.beginExecution(localAttempt('a1'));
outbox.enqueue(finalRecord(0, 'a1'));
outbox.beginExecution(localAttempt('a2'));
outbox.enqueue(record(0, 'a2'));
outbox.markSent(['evt_a2_0']);
outbox.beginExecution(localAttempt('a3'));
process.kill(process.pid, 'SIGKILL');
