import { z } from "zod";

/** The tools of `zoravar.cua.call` that run programs in the background, with the schemas of their arguments. */
export const PROCESS_TOOLS = {
  process_start: z.object({ command: z.string().min(1), args: z.array(z.string()).default([]), cwd: z.string() }),
  process_output: z.object({
    id: z.string(),
    /**
     * The `next` value of an earlier result, to receive only newer output. Without it, all output that is still stored
     * is returned.
     */
    since: z.number().optional(),
    /** A regular expression. The tool waits up to 25 seconds for matching output. */
    until: z.string().optional(),
    waitMs: z.number().optional(),
  }),
  process_stop: z.object({ id: z.string() }),
  process_list: z.object({}),
} as const;

const processState = z.object({
  id: z.string(),
  running: z.boolean(),
  /** The process's exit code; null while it runs, or if a signal ended it. */
  exitCode: z.number().nullable(),
});

export const PROCESS_RESULTS = {
  process_start: z.object({ id: z.string() }),
  process_output: processState.extend({
    /** Standard output and standard error, interleaved in the order of arrival. */
    output: z.string(),
    next: z.number(),
    /** The loopback URLs that the process has printed so far. */
    urls: z.array(z.string()),
  }),
  process_stop: processState,
  process_list: z.object({ processes: z.array(processState.extend({ command: z.string(), cwd: z.string() })) }),
} as const;
