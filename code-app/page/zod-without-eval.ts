import { config } from "zod";

// Zod otherwise tries at the first schema whether it may compile code, which the page's security policy reports.
config({ jitless: true });
