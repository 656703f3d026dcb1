import type { MessageTable } from "../en";

export const onboarding = {} satisfies MessageTable;
