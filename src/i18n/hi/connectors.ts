import type { MessageTable } from "../en";

export const connectors = {} satisfies MessageTable;
