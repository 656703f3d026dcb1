import type { MessageTable } from "../en";

export const steer = {} satisfies MessageTable;
