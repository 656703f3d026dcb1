import type { MessageTable } from "../en";

export const approval = {} satisfies MessageTable;
