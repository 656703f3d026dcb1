import { createStoredSwitch } from "../storage/stored-switch";

/** Whether the user has made one by hand. An imported team brings goals and routines too. */
export const hasMadeGoal = createStoredSwitch("orvanebot.madeGoal.v1", false);
export const hasMadeRoutine = createStoredSwitch("orvanebot.madeRoutine.v1", false);
