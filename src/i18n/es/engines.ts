import type { MessageTable } from "../en";

export const engines = {} satisfies MessageTable;
