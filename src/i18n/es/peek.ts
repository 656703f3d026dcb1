import type { MessageTable } from "../en";

export const peek = {} satisfies MessageTable;
