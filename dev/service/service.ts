import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DISCOVERY_LIMITS } from '../../shared/contracts/discovery/discovery-limits.ts';
import { Control } from './control.ts';
import { Clock } from './core/clock.ts';
import { Faults } from './core/faults.ts';
import { listener } from './core/listener.ts';
import { Router } from './core/router.ts';
import type { ServiceContext } from './core/service-context.ts';
import { SignedAddresses } from './core/signed-addresses.ts';
import { certificateIn } from './object-store/certificate.ts';
import { openRecords } from './records/records.ts';
import { routes } from './resources/routes.ts';
import { addSample, type Sample } from './sample/sample.ts';
import { objectStoreHost } from './trust.ts';

export type ServiceOptions = {
  /** Chosen by the system unless named. */
  port?: number;
  /** The SQLite file to keep everything in; without it everything is gone with the service. */
  database?: string;
  /** What a new database begins with. */
  sample?: Sample;
  /** The address of the site that the sample's web tests run on. */
  testedSite?: string;
  /** Where the object store's certificate is kept; without it each start makes a new one. */
  certificateFolder?: string;
};

export type Service = {
  origin: string;
  /** The object store's certificate: text for `trustCertificate`, file for NODE_EXTRA_CA_CERTS. */
  certificate: { cert: string; file: string };
  control: Control;
  stop(): Promise<void>;
};

/** Starts the service and its object store on the loopback address. */
export async function startService(options: ServiceOptions = {}): Promise<Service> {
  const { testedSite = 'http://127.0.0.1:8080' } = options;
  const clock = new Clock();
  if (options.database) mkdirSync(dirname(options.database), { recursive: true });
  const db = openRecords(options.database ?? ':memory:', clock);
  if (db.users.where({}).count() === 0)
    db.atomically(() => addSample(db, clock, options.sample ?? 'full', testedSite));

  const passingFolder = options.certificateFolder
    ? undefined
    : mkdtempSync(join(tmpdir(), 'vostrel-service-'));
  const certificate = certificateIn(options.certificateFolder ?? passingFolder ?? '', objectStoreHost);
  const service = createServer();
  const store = createSecureServer({ key: certificate.key, cert: certificate.cert });
  const [port, storePort] = await Promise.all([listen(service, options.port), listen(store)]);

  const context: ServiceContext = {
    db,
    clock,
    addresses: new SignedAddresses(clock),
    origin: `http://127.0.0.1:${port}`,
    objectStore: `https://${objectStoreHost}:${storePort}`,
    webRunLease: 15_000,
    explorer: {
      actionLimit: DISCOVERY_LIMITS.actions,
      questionAt: null,
      screenLimit: DISCOVERY_LIMITS.screens,
      isWriting: false,
    },
  };
  const faults = new Faults();
  const answering = listener(context, new Router(routes), faults);
  for (const server of [service, store]) server.on('request', answering);

  return {
    origin: context.origin,
    certificate,
    control: new Control(context, faults),
    async stop() {
      await Promise.all([service, store].map(close));
      db.close();
      if (passingFolder) rmSync(passingFolder, { recursive: true });
    },
  };
}

/** As the service's front keeps idle connections. Node's 5 s end just when a computer that stood still sends again. */
const idleMs = 75_000;

async function listen(server: Server, port = 0): Promise<number> {
  server.keepAliveTimeout = idleMs;
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

async function close(server: Server): Promise<void> {
  const closed = once(server, 'close');
  server.close();
  server.closeAllConnections();
  await closed;
}
