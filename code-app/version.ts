import { RELEASE } from "@shared/start/release";
import { version } from "../package.json";

/** The code application is released together with Orvane. */
export const VERSION = RELEASE?.version ?? version;
