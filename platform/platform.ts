import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import type { Hono } from "hono";
import type { Authenticate, SignedIn } from "./accounts/signed-in";
import type { Faults } from "./faults/faults";
import type { OpenCollection } from "./records/collection";

/** The dependencies shared by all services of the local platform. */
export interface Platform {
  /** The platform's data folder. Each service uses its own subfolder or collections. */
  readonly folder: string;
  /** The platform's origin, `http://127.0.0.1:<port>`, without a trailing slash. */
  readonly address: string;
  /** The origin of the app's page: another host name on the same port. */
  readonly pageAddress: string;
  readonly faults: Faults;
  /** For requests that cannot carry an Authorization header, such as WebSockets. */
  readonly authenticate: Authenticate;
  readonly records: OpenCollection;
}

/**
 * One service of the platform. `app.ts` creates all services, passes them their dependencies and mounts their routes.
 */
export interface Service {
  /** Routes under `/v1` for signed-in users; `context.var.user` is the caller. */
  readonly api?: Hono<SignedIn>;
  /** Routes under `/v1` that check the bearer token themselves, with `authenticate`. */
  readonly openApi?: Hono;
  /** Pages of the platform's web site, mounted at its root. */
  readonly pages?: Hono;
  /** Returns the handler for one of the service's own host names, like `p3000-<id>.localhost`; otherwise undefined. */
  readonly host?: (hostName: string) => ((request: Request) => Response | Promise<Response>) | undefined;
  /** Takes over a socket upgrade whose path or host belongs to this service, and returns whether it did. */
  readonly upgrade?: (request: IncomingMessage, socket: Duplex, head: Buffer) => boolean;
  /** Ends what a user still runs in an account from which they were just removed. */
  readonly removeMember?: (userId: string, ownerId: string) => Promise<void>;
  /** How many secret addresses of an account's bots a person who has left it may know. */
  readonly countKnownAddresses?: (ownerId: string) => number;
  /**
   * Deletes what a user has outside the collections, such as files. Returns the ids of what else is gone with them; all
   * records that name the user or one of these ids are then purged (see `accounts/erase-user.ts`).
   */
  readonly eraseUser?: (userId: string) => Promise<readonly string[]>;
  /** Removes what other users' records hold under these ids of erased users and things. */
  readonly forget?: (erased: ReadonlySet<unknown>) => void;
  /** Stops everything that the service runs. */
  readonly stop?: () => Promise<void> | void;
}
