import type { MessageTable } from "../en";

export const noEngines = {} satisfies MessageTable;
