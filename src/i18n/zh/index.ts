import type { MessageTable } from "../en";
import { activity } from "./activity";
import { agentImport } from "./agent-import";
import { announcer } from "./announcer";
import { app } from "./app";
import { approval } from "./approval";
import { approvalMode } from "./approval-mode";
import { approvalRules } from "./approval-rules";
import { attach } from "./attach";
import { attention } from "./attention";
import { avatar } from "./avatar";
import { backup } from "./backup";
import { botAccess } from "./bot-access";
import { botProfile } from "./bot-profile";
import { botSetup } from "./bot-setup";
import { browser } from "./browser";
import { canvas } from "./canvas";
import { chat } from "./chat";
import { chatView } from "./chat-view";
import { common } from "./common";
import { companyBackup } from "./company-backup";
import { composer } from "./composer";
import { computer } from "./computer";
import { computerAsk } from "./computer-ask";
import { connectRequest } from "./connect-request";
import { connectors } from "./connectors";
import { deployments } from "./deployments";
import { engineSetup } from "./engine-setup";
import { engines } from "./engines";
import { faceToFace } from "./face-to-face";
import { folder } from "./folder";
import { group } from "./group";
import { inspector } from "./inspector";
import { keys } from "./keys";
import { kick } from "./kick";
import { liveCall } from "./live-call";
import { marketplace } from "./marketplace";
import { mcp } from "./mcp";
import { meeting } from "./meeting";
import { memoryNote } from "./memory-note";
import { model } from "./model";
import { needsYou } from "./needs-you";
import { newBot } from "./new-bot";
import { noEngines } from "./no-engines";
import { note } from "./note";
import { notification } from "./notification";
import { nudges } from "./nudges";
import { onboarding } from "./onboarding";
import { organization } from "./organization";
import { orvaneClaude } from "./orvane-claude";
import { peek } from "./peek";
import { people } from "./people";
import { phone } from "./phone";
import { place } from "./place";
import { presence } from "./presence";
import { question } from "./question";
import { quick } from "./quick";
import { recipes } from "./recipes";
import { remote } from "./remote";
import { rename } from "./rename";
import { responsibilities } from "./responsibilities";
import { room } from "./room";
import { routines } from "./routines";
import { ruleNote } from "./rule-note";
import { runFooter } from "./run-footer";
import { schedule } from "./schedule";
import { search } from "./search";
import { settings } from "./settings";
import { sidebar } from "./sidebar";
import { signIns } from "./sign-ins";
import { skills } from "./skills";
import { starterBots } from "./starter-bots";
import { statusStrip } from "./status-strip";
import { steer } from "./steer";
import { task } from "./task";
import { team } from "./team";
import { teamImport } from "./team-import";
import { teamMembers } from "./team-members";
import { thread } from "./thread";
import { threadScope } from "./thread-scope";
import { today } from "./today";
import { toolDetail } from "./tool-detail";
import { toolLabel } from "./tool-label";
import { usage } from "./usage";
import { video } from "./video";
import { vm } from "./vm";
import { voice } from "./voice";
import { window } from "./window";
import { workspaces } from "./workspaces";

/** Simplified Chinese. Keys that are missing here show their English text. */
export const ZH_MESSAGES: MessageTable = {
  ...activity,
  ...agentImport,
  ...announcer,
  ...app,
  ...approval,
  ...approvalMode,
  ...approvalRules,
  ...attach,
  ...attention,
  ...avatar,
  ...backup,
  ...botAccess,
  ...botProfile,
  ...botSetup,
  ...browser,
  ...canvas,
  ...chat,
  ...common,
  ...companyBackup,
  ...composer,
  ...computer,
  ...computerAsk,
  ...connectors,
  ...connectRequest,
  ...deployments,
  ...engines,
  ...engineSetup,
  ...faceToFace,
  ...folder,
  ...inspector,
  ...keys,
  ...kick,
  ...liveCall,
  ...marketplace,
  ...mcp,
  ...meeting,
  ...memoryNote,
  ...model,
  ...needsYou,
  ...newBot,
  ...noEngines,
  ...note,
  ...notification,
  ...nudges,
  ...onboarding,
  ...organization,
  ...orvaneClaude,
  ...peek,
  ...people,
  ...phone,
  ...place,
  ...presence,
  ...question,
  ...quick,
  ...recipes,
  ...remote,
  ...rename,
  ...responsibilities,
  ...room,
  ...routines,
  ...ruleNote,
  ...runFooter,
  ...schedule,
  ...settings,
  ...search,
  ...sidebar,
  ...signIns,
  ...skills,
  ...starterBots,
  ...statusStrip,
  ...steer,
  ...task,
  ...team,
  ...teamImport,
  ...teamMembers,
  ...thread,
  ...threadScope,
  ...today,
  ...toolDetail,
  ...usage,
  ...video,
  ...vm,
  ...voice,
  ...window,
  ...toolLabel,
  ...chatView,
  ...group,
  ...workspaces,
};
