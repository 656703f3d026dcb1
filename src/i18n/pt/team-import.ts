import type { MessageTable } from "../en";

export const teamImport = {} satisfies MessageTable;
