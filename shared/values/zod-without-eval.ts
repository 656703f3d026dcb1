import { config } from "zod";

// Turn off compiled schemas: the page's content security policy forbids `eval`, and the browser logs an error when zod
// tries it.
config({ jitless: true });
