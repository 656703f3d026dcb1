import type { MessageTable } from "../en";

export const backup = {} satisfies MessageTable;
