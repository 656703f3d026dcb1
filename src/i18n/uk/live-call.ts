import type { MessageTable } from "../en";

export const liveCall = {} satisfies MessageTable;
