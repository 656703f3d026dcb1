import type { MessageTable } from "../en";

export const responsibilities = {} satisfies MessageTable;
