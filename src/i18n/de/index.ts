import type { MessageTable } from "../en";
import { activity } from "./activity";
import { announcer } from "./announcer";
import { app } from "./app";
import { approval } from "./approval";
import { approvalMode } from "./approval-mode";
import { attach } from "./attach";
import { attention } from "./attention";
import { avatar } from "./avatar";
import { botProfile } from "./bot-profile";
import { browser } from "./browser";
import { chat } from "./chat";
import { common } from "./common";
import { composer } from "./composer";
import { computerAsk } from "./computer-ask";
import { connectRequest } from "./connect-request";

/** German. Keys that are missing here show their English text. */
export const DE_MESSAGES: MessageTable = {
  ...activity,
  ...announcer,
  ...app,
  ...approval,
  ...approvalMode,
  ...attach,
  ...attention,
  ...avatar,
  ...botProfile,
  ...browser,
  ...chat,
  ...common,
  ...composer,
  ...computerAsk,
  ...connectRequest,
};
