import type { MessageTable } from "../en";

export const inspector = {} satisfies MessageTable;
