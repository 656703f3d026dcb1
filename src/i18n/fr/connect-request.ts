import type { MessageTable } from "../en";

export const connectRequest = {} satisfies MessageTable;
