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
import { engineSetup } from "./engine-setup";
import { engines } from "./engines";
import { faceToFace } from "./face-to-face";
import { folder } from "./folder";
import { inspector } from "./inspector";
import { kick } from "./kick";
import { liveCall } from "./live-call";
import { meeting } from "./meeting";
import { memoryNote } from "./memory-note";
import { model } from "./model";
import { needsYou } from "./needs-you";
import { newBot } from "./new-bot";
import { noEngines } from "./no-engines";
import { note } from "./note";
import { nudges } from "./nudges";
import { onboarding } from "./onboarding";
import { orvaneClaude } from "./orvane-claude";
import { peek } from "./peek";
import { phone } from "./phone";
import { place } from "./place";
import { presence } from "./presence";
import { question } from "./question";
import { quick } from "./quick";
import { rename } from "./rename";
import { room } from "./room";
import { ruleNote } from "./rule-note";
import { runFooter } from "./run-footer";
import { settings } from "./settings";
import { sidebar } from "./sidebar";
import { signIns } from "./sign-ins";
import { statusStrip } from "./status-strip";
import { steer } from "./steer";
import { task } from "./task";
import { team } from "./team";
import { thread } from "./thread";
import { threadScope } from "./thread-scope";
import { today } from "./today";
import { toolDetail } from "./tool-detail";
import { video } from "./video";
import { voice } from "./voice";
import { window } from "./window";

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
  ...engines,
  ...engineSetup,
  ...faceToFace,
  ...folder,
  ...inspector,
  ...kick,
  ...liveCall,
  ...meeting,
  ...memoryNote,
  ...model,
  ...needsYou,
  ...newBot,
  ...noEngines,
  ...note,
  ...nudges,
  ...onboarding,
  ...orvaneClaude,
  ...peek,
  ...phone,
  ...place,
  ...presence,
  ...question,
  ...quick,
  ...rename,
  ...room,
  ...ruleNote,
  ...runFooter,
  ...settings,
  ...sidebar,
  ...signIns,
  ...statusStrip,
  ...steer,
  ...task,
  ...team,
  ...thread,
  ...threadScope,
  ...today,
  ...toolDetail,
  ...video,
  ...voice,
  ...window,
};
