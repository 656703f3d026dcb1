import type { MessageTable } from "../en";

export const team = {} satisfies MessageTable;
