import { fnv1a32 } from "@/lib/text/fnv1a32";
import { expressionAt } from "../face/expression";
import type { Point } from "../face/eye";
import { framesOf } from "../face/pools";
import type { MascotState } from "../states";
import { findAccessory } from "./accessories";
import { armPose, bodyPose, motionState } from "./body-pose";
import { createExpressionCycle } from "./expression-cycle";
import type { Speech } from "./plush-face";
import type { PlushFigure, PlushLook } from "./plush-look";
import { pickReaction, REACTIONS, type ReactionName, type ReactionPose } from "./reactions";

/** A plush mascot's animation state, independent of the canvas. All times are `performance.now()` milliseconds. */
export interface PlushAnimator {
  advance(look: PlushLook, input: FrameInput): PlushFigure;
  blink(now: number): void;
  /** Plays a reaction; without a name, one of the bot's favourites. */
  react(look: PlushLook, now: number, name?: ReactionName): void;
  /** Returns the reaction that is currently playing. */
  reaction(now: number): ReactionName | undefined;
  setExpression(frame: number, now: number): void;
  /** Whether the mascot moves so much that it must be drawn in every frame. */
  isBusy(now: number): boolean;
  /** Whether the face is between two expressions. */
  isMorphing(now: number): boolean;
}

interface FrameInput {
  readonly now: number;
  /** The gaze towards the pointer, from -1 to 1 on each axis. */
  readonly gaze: Point;
  readonly hasPointer: boolean;
}

const STILL_PHASE = 0.4;
const STILL_STATE_AGE = 1.5;

const ENTERS_WITH_POP: readonly MascotState[] = ["surprised", "excited"];
/** The minimum time for which the first expression of a state is shown. */
const STATE_HOLD_MS = 2600;
const ACCESSORY_FADE_MS = 280;
/** The time after a reaction during which the accessory still swings. */
const REACTION_UNREST_MS = 2500;

const SMALL_AMPLITUDE = 0.5;

/** The speeds of movements, as the fraction of the remaining distance covered per `FRAME_MS`. */
const SPEED = { arms: 0.18, reactingArms: 0.35, raising: 0.1, openingJaw: 0.55, closingJaw: 0.42 };
const FRAME_MS = 1000 / 60;
const MAX_FRAMES = 6; // Limits the step after a pause.

/** Returns the fixed pose of a mascot that is not animated. */
export function createStillFigure(look: PlushLook, isSmall: boolean): PlushFigure {
  const amplitude = isSmall ? SMALL_AMPLITUDE : 1;
  const motion = motionState(look.state);
  const [left, right] = armPose(motion, STILL_PHASE);
  const input = { phase: STILL_PHASE, stateAge: STILL_STATE_AGE, gaze: [0, 0], hasPointer: false } as const;
  return {
    pose: bodyPose(motion, input, amplitude),
    size: 1,
    arms: [left * amplitude, right * amplitude],
    expression: expressionAt(look.expression ?? framesOf(look.state)[0]),
    openness: 1,
    phase: STILL_PHASE,
    lag: 0,
    raised: isRaised(look) ? 1 : 0,
    accessoryOpacity: 1,
  };
}

/** Creates an animator. Small mascots move less and have a single expression per state. */
export function createPlushAnimator(startedAt: number, isSmall: boolean): PlushAnimator {
  const cycle = createExpressionCycle(startedAt);
  /** A random time shift in seconds, so that mascots side by side do not move in step. */
  const phaseOffset = Math.random() * 10;
  let state: MascotState | undefined;
  let stateSince = startedAt;
  let fixedExpression: number | undefined;
  let reaction: { readonly name: ReactionName; readonly since: number } | undefined;
  let prop: string | undefined;
  let propSince = startedAt;
  let raised = 0;
  let arms: readonly [left: number, right: number] = [0, 0];
  let speech: Speech = { jaw: 0, rounding: 0 };
  /** The position of dangling parts, which follow the body's vertical movement with a delay. */
  const follower = { y: 0, speed: 0 };
  let advancedAt = startedAt;

  function followLook(look: PlushLook, now: number): void {
    const first = framesOf(look.state)[0];
    if (look.state !== state) {
      if (ENTERS_WITH_POP.includes(look.state)) reaction = { name: "pop", since: now };
      state = look.state;
      stateSince = now;
      cycle.morphTo(first, now, STATE_HOLD_MS);
    }
    if (look.expression !== undefined) cycle.morphTo(look.expression, now, Number.POSITIVE_INFINITY);
    else if (fixedExpression !== undefined) cycle.morphTo(first, now, STATE_HOLD_MS);
    else if (!isSmall) cycle.changeFrameWhenDue(framesOf(look.state), now);
    fixedExpression = look.expression;
    if (state !== "sleeping") cycle.blinkWhenDue(now);
    if (look.prop === prop) return;
    prop = look.prop;
    propSince = now;
    raised = 0;
  }

  function runningReaction(now: number): ReactionName | undefined {
    return reaction && now - reaction.since < REACTIONS[reaction.name].durationMs ? reaction.name : undefined;
  }

  function reactionPose(now: number): ReactionPose {
    const name = runningReaction(now);
    if (!name || !reaction) return {};
    return REACTIONS[name].pose(Math.max((now - reaction.since) / REACTIONS[name].durationMs, 0));
  }

  function moveFollower(y: number, frames: number): void {
    for (let frame = 0; frame < Math.round(frames); frame++) {
      follower.speed = (follower.speed + (y - follower.y) * 0.12) * 0.78;
      follower.y += follower.speed;
    }
  }

  function nextSpeech({ current }: { readonly current: number }, phase: number, frames: number): Speech {
    const level = Math.min(1, Math.max(0, current - 0.02) * 2.8);
    const wobble = Math.sin(8.3 * phase + 1.6 * Math.sin(2.7 * phase));
    const target = level > 0.04 ? level * (0.2 + 0.8 * wobble ** 2) : 0;
    return {
      jaw: approachTarget(speech.jaw, target, target > speech.jaw ? SPEED.openingJaw : SPEED.closingJaw, frames),
      rounding: 0.5 + 0.5 * Math.sin(3.1 * phase + Math.sin(1.3 * phase)),
    };
  }

  return {
    advance(look, { now, gaze, hasPointer }) {
      const frames = Math.min((now - advancedAt) / FRAME_MS, MAX_FRAMES);
      advancedAt = now;
      followLook(look, now);
      const phase = now / 1000 + phaseOffset;
      const motion = motionState(look.state);
      const amplitude = isSmall ? SMALL_AMPLITUDE : 1;
      const pose = bodyPose(motion, { phase, stateAge: (now - stateSince) / 1000, gaze, hasPointer }, amplitude);

      const added = reactionPose(now);
      const x = pose.x + (added.x ?? 0);
      const y = pose.y + (added.y ?? 0);
      const turn = pose.turn + (added.turn ?? 0);
      const scaleX = pose.scaleX * (added.scaleX ?? 1);
      const scaleY = pose.scaleY * (added.scaleY ?? 1);

      moveFollower(y, frames);
      raised = approachTarget(raised, isRaised(look) ? 1 : 0, SPEED.raising, frames);
      const [left, right] = armPose(motion, phase);
      const armTargets = added.arms ?? [left * amplitude, right * amplitude];
      const armSpeed = added.arms ? SPEED.reactingArms : SPEED.arms;
      arms = [
        approachTarget(arms[0], armTargets[0], armSpeed, frames),
        approachTarget(arms[1], armTargets[1], armSpeed, frames),
      ];
      if (look.lipSync) speech = nextSpeech(look.lipSync, phase, frames);

      return {
        pose: { ...pose, x, y, turn, scaleX, scaleY },
        size: added.size ?? 1,
        arms,
        expression: cycle.shown(now),
        openness: cycle.openness(now),
        speech: look.lipSync && !isSmall ? speech : undefined,
        phase,
        lag: follower.y - y + 0.4 * x + 0.25 * turn,
        raised,
        accessoryOpacity: Math.min(Math.max((now - propSince) / ACCESSORY_FADE_MS, 0), 1),
      };
    },
    blink: cycle.blink,
    react(look, now, name = pickReaction(fnv1a32(look.seed), Math.random)) {
      const { mood, durationMs } = REACTIONS[name];
      reaction = { name, since: now };
      if (mood && look.expression === undefined) cycle.morphTo(framesOf(mood)[0], now, durationMs + 500);
    },
    reaction: runningReaction,
    setExpression: (frame, now) => cycle.morphTo(frame, now, STATE_HOLD_MS),
    isBusy: (now) => cycle.isBlinking(now) || (reaction !== undefined && now - reaction.since < REACTION_UNREST_MS),
    isMorphing: cycle.isMorphing,
  };
}

function isRaised({ prop, state }: PlushLook): boolean {
  return findAccessory(prop)?.raisedIn?.includes(state) ?? false;
}

/** Moves a value towards its target by a fraction of the remaining distance per frame. */
function approachTarget(value: number, target: number, speed: number, frames: number): number {
  return value + (target - value) * (1 - (1 - speed) ** frames);
}
