import { agentImport } from "./agent-import";
import { approvalRules } from "./approval-rules";
import { avatar } from "./avatar";
import { backup } from "./backup";
import { botAccess } from "./bot-access";
import { botProfile } from "./bot-profile";
import { botSetup } from "./bot-setup";
import { canvas } from "./canvas";
import { companyBackup } from "./company-backup";
import { computer } from "./computer";
import { connectors } from "./connectors";
import { deployments } from "./deployments";
import { engineSetup } from "./engine-setup";
import { engines } from "./engines";
import { faceToFace } from "./face-to-face";
import { inspector } from "./inspector";
import { keys } from "./keys";
import { liveCall } from "./live-call";
import { marketplace } from "./marketplace";
import { mcp } from "./mcp";
import { model } from "./model";
import { onboarding } from "./onboarding";
import { organization } from "./organization";
import { orvaneClaude } from "./orvane-claude";
import { people } from "./people";
import { phone } from "./phone";
import { recipes } from "./recipes";
import { remote } from "./remote";
import { responsibilities } from "./responsibilities";
import { room } from "./room";
import { rooms } from "./rooms";
import { routines } from "./routines";
import { schedule } from "./schedule";
import { settings } from "./settings";
import { signIns } from "./sign-ins";
import { skills } from "./skills";
import { starterBots } from "./starter-bots";
import { teamImport } from "./team-import";
import { teamMembers } from "./team-members";
import { today } from "./today";
import { usage } from "./usage";
import { vm } from "./vm";
import { workspaces } from "./workspaces";

/** The texts of screens that load on demand. The first such screen loads all of them. */
export const LATER_MESSAGES = {
  ...agentImport,
  ...approvalRules,
  ...avatar,
  ...backup,
  ...botAccess,
  ...botProfile,
  ...botSetup,
  ...canvas,
  ...companyBackup,
  ...computer,
  ...connectors,
  ...deployments,
  ...engines,
  ...engineSetup,
  ...faceToFace,
  ...inspector,
  ...keys,
  ...liveCall,
  ...marketplace,
  ...mcp,
  ...model,
  ...onboarding,
  ...organization,
  ...orvaneClaude,
  ...people,
  ...phone,
  ...recipes,
  ...remote,
  ...responsibilities,
  ...room,
  ...rooms,
  ...routines,
  ...schedule,
  ...settings,
  ...signIns,
  ...skills,
  ...starterBots,
  ...teamImport,
  ...teamMembers,
  ...today,
  ...usage,
  ...vm,
  ...workspaces,
} as const;
