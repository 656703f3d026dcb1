import { createStoredSwitch } from "../storage/stored-switch";

/** Whether the user has created a goal themselves. An imported team also brings goals and routines. */
export const hasMadeGoal = createStoredSwitch("orvanebot.madeGoal.v1", false);
export const hasMadeRoutine = createStoredSwitch("orvanebot.madeRoutine.v1", false);
