import type { MessageTable } from "../en";

export const remote = {} satisfies MessageTable;
