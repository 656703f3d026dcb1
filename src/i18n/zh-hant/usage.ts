import type { MessageTable } from "../en";

export const usage = {} satisfies MessageTable;
