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
import { noEngines } from "./no-engines";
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
import { team } from "./team";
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
  ...noEngines,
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
  ...team,
  ...teamImport,
  ...teamMembers,
  ...today,
  ...usage,
  ...vm,
  ...workspaces,

  // Individual texts that the first screen does not need. The rest of their families is in `START_MESSAGES`.
  "sidebar.bot.makeChief": "Make Chief of Staff",
  "sidebar.bot.removeChief": "Remove Chief of Staff",
  "sidebar.bot.chiefNeedsEngine": "Choose a Claude or ACP engine first",
  "sidebar.bot.markAllRead": "Mark all threads as read",
  "sidebar.bot.markingAllRead": "Marking all threads as read…",
  "sidebar.bot.markAllReadFailed": "Could not mark every thread as read. The ones already done stay read — try again.",
  "sidebar.bot.archiveAria": "Archive {name}",
  "sidebar.new": "New",
  "sidebar.section.newContext": "New team…",
  "sidebar.section.newContextAria": "New team name",
  "sidebar.section.removeFromContext": "Move to General",
  "sidebar.section.archiveTitle": "Archive {name}?",
  "sidebar.section.archiveBody":
    "This archives its {bots} bots (restore them any time from Archived bots) and deletes its {groups} group chats. The bots' cloud projects are kept.",
  "sidebar.section.archiveConfirm": "Archive team",
  "sidebar.newChannel.name": "Group chat name (for example, Website launch)",
  "sidebar.newChannel.context": "Team (optional): Work, Personal, Client…",
  "sidebar.newChannel.contextAria": "Group chat team",
  "sidebar.newChannel.emptyHint": "Create a bot first — group chats are made of bots.",
  "sidebar.newChannel.createMany": "Create group chat · {count} bots",
  "sidebar.archived.subtitle": "Conversations are kept until you choose to delete a bot.",
  "sidebar.archived.restoreAll": "Restore all",
  "sidebar.archived.close": "Close archived bots",
  "sidebar.archived.count": "{count} archived",
  "sidebar.archived.botFallback": "Bot",
  "sidebar.archived.restore": "Restore",
  "sidebar.archived.deleteAria": "Remove {name} from Orvane",
  "sidebar.archived.deleteAll": "Remove all from Orvane",
  "sidebar.archived.deleteAllTitle": "Remove all archived bots from Orvane?",
  "sidebar.archived.deleteAllBody":
    "This removes every archived bot listed here from Orvane and from every device, for everyone in your team — conversations, workspaces, published sites and the rooms that live in them included. This cannot be undone.",
  "sidebar.backup.hint": "Save your bots and their settings as a file on this computer",
  "sidebar.backup.exporting": "Exporting backup…",
  "sidebar.backup.export": "Export backup",
  "sidebar.backup.downloaded": "Backup downloaded · {members} bots",
  "sidebar.backup.notes": "Notes on this backup: {count}",
  "sidebar.backup.private": "This backup holds private instructions and memories. Keep it to yourself.",
  "sidebar.nav.teamMap": "Team map",
  "sidebar.menu.yourPhone": "Your phone",
  "sidebar.menu.feedback": "Send feedback",
  "sidebar.phone.checking": "Checking for paired devices…",
  "sidebar.phone.unavailable": "Phone connection unavailable",
  "sidebar.phone.off": "Remote access is off",
  "sidebar.phone.pair": "Pair your phone",
  "sidebar.phone.connectedOne": "1 device paired — connected",
  "sidebar.phone.connectedAll": "{count} devices paired — all connected",
  "sidebar.phone.connectedSome": "{count} devices paired — {connected} connected",
  "sidebar.phone.disconnectedOne": "1 device paired — not connected",
  "sidebar.phone.disconnectedMany": "{count} devices paired — none connected",
  "sidebar.phone.recentOne": "1 device paired — seen recently",
  "sidebar.phone.recentAll": "{count} devices paired — all seen recently",
  "sidebar.phone.recentSome": "{count} devices paired — {recent} seen recently",
  "sidebar.phone.staleOne": "1 device paired — not seen lately",
  "sidebar.phone.staleMany": "{count} devices paired — none seen lately",
  "approval.tool.action": "do this",
  "approval.voice.defaultUpdateSkill": "Update this skill?",
  "approval.voice.defaultEnableSkill": "Enable this skill?",
  "approval.voice.actionUpdate": "update",
  "approval.voice.actionEnable": "enable",
  "approval.voice.skill": "{requester} asks: {title} Review the skill on screen. Should I {action} it?",
  "approval.voice.defaultUpdateProfile": "Update this profile?",
  "approval.voice.profile":
    "{requester} wants to update its profile: {title}. Review the change on screen. Should I confirm it?",
  "approval.voice.command": "{requester} wants to {tool}. {detail}. Should I allow it?",
  "approval.voice.defaultConfirmRoutine": "Confirm this routine?",
  "approval.voice.routine":
    "{requester} asks: {title} Review the schedule and instructions on screen. Should I confirm it?",
  "approval.action.stopAsking": "Stop asking {name} about {key}",
  "approval.action.alwaysAllow": "Always allow",
  "approval.action.alwaysAllowSession": "Always allow this session",
  "approval.action.alwaysAllowSessionHint": "The provider stops asking about this action until the session ends",
  "approval.held.native": "The provider requires your approval for this action.",
  "approval.held.sandbox": "This changes the provider sandbox, so only Full access can approve it automatically.",
  "approval.held.localComputer": "Controlling your computer is never covered by Always allow, so this needs you.",
  "approval.held.unattended":
    "A webhook or another bot started this turn, so Approve for me is paused and every action asks.",
  "approval.held.unattendedFullAccess":
    "A webhook or another bot started this turn, so Approve for me is paused and every action asks. Full access keeps working unattended.",
  "approval.held.destructive": "This looks destructive, so Approve for me stopped to ask.",
  "approval.held.sensitive": "This touches credentials, so Approve for me stopped to ask.",
  "approval.held.needsYou": "This action needs you, so Approve for me stopped to ask.",
  "approval.held.undeliveredFull": "Full access couldn't deliver this approval.",
  "approval.held.undelivered": "Approve for me couldn't answer this one.",
  "chat.timeline.title": "What it did",
  "chat.timeline.titleRunning": "What it is doing",
  "chat.inspector": "Inspector",
  "chat.inspectorHint": "Inspector — runtime events and raw protocol for this thread",
  "chat.showEarlier": "Show earlier messages ({count} more)",
  "chat.workingFolder": "Working in {folder}",
  "chat.usage.cachedNote": "Cached tokens are context the model had already read.",
  "chat.usage.reread": "{tokens} re-read",
  "chat.speak.needsKey": "Add a voice key in Settings to hear replies",
  "chat.speak.needsSetup": "Set up a voice in Settings to hear replies",
  "chat.speak.needsVoice": "Choose a voice for this bot to hear its replies",
  "chat.speak.stop": "Stop reading",
  "chat.speak.read": "Read aloud",
  "chat.share.options": "Export options",
  "chat.share.thread": "Thread",
  "chat.share.compact": "Compact this thread",
  "chat.share.compacting": "Compacting…",
  "chat.share.compacted": "Compacted",
  "chat.share.compactFailed": "Compact failed",
  "chat.share.compactDetail": "Make room for the model in a long thread",
  "chat.share.compactHint":
    "Summarize the older part of this thread so the model has room again (the runtime does this on its own when a thread gets long)",
  "chat.share.title": "Share",
  "chat.share.nothing": "Nothing to share yet — when the bot serves a site, it shows up here.",
  "chat.share.empty": "No messages to export yet.",
  "chat.share.copyMarkdown": "Copy as Markdown",
  "chat.share.copiedPart": "Only part of this conversation was copied. For all of it, use “{export}” at the top.",
  "chat.share.copied": "Copied to clipboard!",
  "chat.share.copyFailed": "Clipboard unavailable. Download the Markdown file instead.",
  "chat.share.download": "Download as .md",
} as const;
