import type { MessageTable } from "../en";

export const signIns = {} satisfies MessageTable;
