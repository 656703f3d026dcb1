import { activity } from "./activity";
import { announcer } from "./announcer";
import { app } from "./app";
import { approval } from "./approval";
import { approvalMode } from "./approval-mode";
import { attach } from "./attach";
import { attention } from "./attention";
import { browser } from "./browser";
import { chat } from "./chat";
import { chatView } from "./chat-view";
import { common } from "./common";
import { composer } from "./composer";
import { computerAsk } from "./computer-ask";
import { connectRequest } from "./connect-request";
import { folder } from "./folder";
import { group } from "./group";
import { ide } from "./ide";
import { kick } from "./kick";
import { meeting } from "./meeting";
import { memoryNote } from "./memory-note";
import { needsYou } from "./needs-you";
import { newBot } from "./new-bot";
import { note } from "./note";
import { notification } from "./notification";
import { nudges } from "./nudges";
import { peek } from "./peek";
import { place } from "./place";
import { presence } from "./presence";
import { question } from "./question";
import { quick } from "./quick";
import { rename } from "./rename";
import { ruleNote } from "./rule-note";
import { runFooter } from "./run-footer";
import { search } from "./search";
import { sidebar } from "./sidebar";
import { statusStrip } from "./status-strip";
import { steer } from "./steer";
import { task } from "./task";
import { thread } from "./thread";
import { threadScope } from "./thread-scope";
import { toolDetail } from "./tool-detail";
import { toolLabel } from "./tool-label";
import { video } from "./video";
import { voice } from "./voice";
import { window } from "./window";

/** The texts that the first screen may show. They load at every start, so keep all other texts in `LATER_MESSAGES`. */
export const START_MESSAGES = {
  ...activity,
  ...announcer,
  ...app,
  ...approval,
  ...approvalMode,
  ...attach,
  ...attention,
  ...browser,
  ...chat,
  ...chatView,
  ...common,
  ...composer,
  ...computerAsk,
  ...connectRequest,
  ...folder,
  ...group,
  ...ide,
  ...kick,
  ...meeting,
  ...memoryNote,
  ...needsYou,
  ...newBot,
  ...note,
  ...notification,
  ...nudges,
  ...peek,
  ...place,
  ...presence,
  ...question,
  ...quick,
  ...rename,
  ...ruleNote,
  ...runFooter,
  ...search,
  ...sidebar,
  ...statusStrip,
  ...steer,
  ...task,
  ...thread,
  ...threadScope,
  ...toolDetail,
  ...video,
  ...voice,
  ...toolLabel,
  ...window,

  // Individual texts that the first screen needs. The rest of their families is in `LATER_MESSAGES`.
  "settings.updates.readyInstall": "{version} ready — install in a terminal",
  "settings.updates.openingTerminal": "Opening a terminal…",
  "settings.billing.open": "open billing",
  "computer.err.browserOff": "The built-in browser is switched off under App Settings → Experimental",
  "computer.err.browserEngine": "This model engine cannot use the built-in browser",
  "computer.unavailableVm": "This model engine cannot use the Local VM",
  "computer.unavailableCloud": "This model cannot use the computer",
  "computer.unavailableLocal": "Local computer control isn't ready",
  "phone.back": "Back",
  "phone.close": "Close",
  "phone.more": "More",
  "phone.signOutBusy": "Signing out…",
  "phone.room.deleteRoomTitle": "Delete {name}?",
  "phone.room.deleteRoomBody":
    "This deletes the group chat and every thread in it, on all your devices. The bots stay — only their conversations in this group chat are removed. This cannot be undone.",
  "onboarding.tour.composer":
    "This is where you talk to your bots. Type anything and press Enter. Every chat is a real agent on its own computer.",
  "onboarding.tour.composerTouch":
    "This is where you talk to your bots. Type anything and tap the arrow. Every chat is a real agent on its own computer.",
  "onboarding.tour.model":
    "Every bot has its own brain. This chip shows the model; click it to switch, even mid-conversation.",
  "onboarding.tour.computer":
    "Bots have hands. This button opens the Computer panel, where you watch the bot work. Let's open it.",
  "onboarding.tour.computer-browser":
    "The bot's workspace. Switch between its desktop and its own browser here; Browser is where it reads the web and fills in forms for you.",
  "onboarding.tour.tools": "The Tools menu. Connected apps and Automations live behind it. Let's open it.",
  "onboarding.tour.apps": "Connected apps. Gmail, Slack, GitHub, Notion, and hundreds more. Let's have a look.",
  "onboarding.tour.apps-panel":
    "The marketplace. Sign in to an app once and your bot can use it as a tool. We'll close this and move on.",
  "onboarding.tour.automations": "Automations. Bots that run on a schedule, or when a webhook calls. Let's open it.",
  "onboarding.tour.automations-page":
    "A calendar. Drop a bot on a time and it runs by itself; the result lands in its chat. Next takes you back to the chat.",
  "onboarding.tour.done":
    "That's the tour, and you're back in the chat. Your phone, the terminal, and everything else is in Settings. Replay this any time from Settings → General.",
  "onboarding.card.custom": "Or type your own answer…",
  "onboarding.spot.gotIt": "Got it",
  "onboarding.spot.approval":
    "Shell commands and file edits arrive as cards like this. Allow or deny. Nothing risky runs without you.",
  "onboarding.spot.connector":
    "When a bot needs an app you haven't connected, it asks here. Sign in once in your browser and the bot can use it.",
  "onboarding.spot.composer": "This is where you talk to your bots. ⌘K finds any bot, room, or message.",
  "onboarding.spot.model": "This bot runs on the engine shown here. Change its model any time, even mid-conversation.",
  "team.addBots": "Add bots",
  "team.addBotsTo": "Add bots to {name}",
  "engines.cloud": "Cloud",
  "engines.local": "Local",
  "responsibilities.title": "Responsibilities",
  "recipes.shareFailed": "Couldn't share this team: {reason}",
  "recipes.shareShortened":
    "A recipe holds up to 12 bots, 6 rooms and 24,000 characters of instructions per bot. The rest of this team was left out.",
  "remote.time.justNow": "just now",
  "faceToFace.withName": "Talk live with {name}",
  "faceToFace.button": "Live",
  "faceToFace.tip": "Tap to start a voice call. When you hang up, the call lands back in this thread.",
  "model.setupRequired": "Setup required",
  "model.signInRequired": "Sign-in required",
  "model.ready": "Ready",
  "model.busy": "Stop this bot's turn before changing its model",
  "model.threadBusy": "Stop this thread's turn before changing its model",
  "model.choose": "Choose model",
  "model.providerSwitch.title": "Switch model with Ask permissions?",
  "model.providerSwitch.threadBody":
    "Switch this thread to {model} and reset its permissions to Ask. Existing tool approvals are cleared. Your bot default and other threads stay unchanged. You can review access for the new provider afterward.",
  "model.providerSwitch.botBody":
    "Switch this thread and the bot default to {model}, with Ask permissions and existing tool approvals cleared for both. Groups and new threads use this default. Other existing threads stay unchanged. You can review access for the new provider afterward.",
  "model.providerSwitch.confirm": "Switch with Ask",
  "model.default": "Default",
  "model.effort.default": "Send no effort level and let the engine decide",
  "model.effort.low": "Low",
  "model.effort.medium": "Medium",
  "model.effort.high": "High",
  "room.openBot": "Open {name}",
  "room.pinHint": "Pin this message to the top of the group thread",
  "room.fallbackBot": "Bot",
  "room.hint.dm": "Reply here to continue the bot-to-bot conversation.",
  "room.hint.everyone": "Everyone responds unless you @mention specific bots.",
  "room.hint.mentions": "Mention a bot with @ to bring them in.",
  "room.hint.lead": "{name} responds by default — @mention someone else to choose them instead.",
  "room.hint.leadFallback": "The lead bot",
  "rooms.newRoom": "New room",
  "rooms.olderSection": "Older rooms",
  "rooms.olderRoom": "Older room",
  "rooms.recipeSkipped": "Its rooms were not added: create a Room to bring these bots together.",
  "rooms.loadError": "Could not load rooms. Try again.",
  "rooms.threadHint": "others in the room can ask about it",
  "routines.logs": "Run logs",
  "routines.executionDetails": "Run details · {name}",
  "routines.activeSchedule": "Active",
  "routines.pausedSchedule": "Paused",
  "routines.finishedSchedule": "Finished schedule",
  "routines.noNextRun": "No next run scheduled",
  "routines.nextRun": "Next {time}",
  "routines.results.back": "Back to results",
  "routines.results.showReport": "Show full report",
  "routines.status.queued": "Queued",
  "routines.status.running": "Running",
  "routines.status.waiting": "Waiting",
  "routines.status.completed": "Completed",
  "routines.status.failed": "Failed",
  "routines.status.cancelled": "Cancelled",
  "routines.status.missed": "Missed",
  "routines.goal.completed": "Completed",
  "routines.goal.needs-input": "Needs your input",
  "routines.goal.blocked": "Blocked",
  "routines.goal.limit-reached": "Turn limit reached",
  "routines.goal.paused": "Paused",
  "routines.goal.stopped": "Stopped",
  "routines.goal.failed": "Failed",
  "today.needsYou": "Needs you",
} as const;
