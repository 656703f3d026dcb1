import type { MessageTable } from "../en";

export const quick = {} satisfies MessageTable;
