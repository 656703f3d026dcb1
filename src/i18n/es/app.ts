import type { MessageTable } from "../en";

export const app = {} satisfies MessageTable;
