import { config } from "zod";

// The page's content security policy forbids `eval`, and the browser logs an error when zod tests for it.
config({ jitless: true });
