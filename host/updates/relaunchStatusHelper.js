/*
 * The status window of an update on macOS. The system's script runner runs it:
 *
 *   osascript -l JavaScript status.js config.json
 *
 * It stays on screen while the old copy of Lumora quits and the new one is put in its place, so it
 * uses nothing of either. The first half decides what to show and touches the system only through
 * the bridge that it is given; the second half is that bridge. See relaunchStatus.ts for the files
 * that it shares with the program.
 */
"use strict";

const LATE_MS = 60000;
/** An old copy that has not quit by then is left to install the update in its own time. */
const PREPARE_LIMIT_MS = 300000;
/** A new copy that has run this long without a mark in the hand-over record counts as opened. */
const RUNNING_GRACE_MS = 15000;
const GIVE_UP_MS = 1800000;
const TICK_MS = 400;

const BUTTON_LABELS = { open: "Open Lumora", close: "Close", ok: "Close" };

// What the window shows

function statusText(phase, config) {
  switch (phase) {
    case "late":
      return {
        title: "Lumora hasn't reopened.",
        detail: `The update to ${config.version} may not have finished. You can open Lumora now.`,
        busy: false,
        buttons: ["open", "close"],
      };
    case "opening":
      return {
        title: "Opening Lumora…",
        detail: "It will appear in a moment.",
        busy: true,
        buttons: [],
      };
    case "mismatch":
      return {
        title: "Lumora opened without the update.",
        detail: `It is still version ${config.fromVersion}. To try again, choose Check for Updates in the Lumora menu.`,
        busy: false,
        buttons: ["ok"],
      };
    default:
      return {
        title: `Updating Lumora to ${config.version}.`,
        detail: "The new version will open in a moment.",
        busy: true,
        buttons: [],
      };
  }
}

/** Frames in points from the top left of the window's content. */
function statusLayout(phase, config) {
  const { busy, buttons } = statusText(phase, config);
  let right = 416;
  return {
    width: 440,
    height: 150,
    icon: { x: 24, y: 24, w: 64, h: 64 },
    title: { x: 108, y: 26, w: 308, h: 20 },
    detail: { x: 108, y: 50, w: 308, h: 36 },
    bar: busy ? { x: 108, y: 100, w: 308, h: 12 } : null,
    // The first one is primary and stands rightmost.
    buttons: buttons.map((id, index) => {
      const w = id === "open" ? 150 : 84;
      const x = right - w;
      right = x - 8;
      return { id, label: BUTTON_LABELS[id], primary: index === 0, x, y: 102, w, h: 32 };
    }),
  };
}

// What happens next

/**
 * One look at the world. `seen` holds `now`, `appRunning` (the old copy), `opened` (the version in
 * the hand-over record), `running` (another copy, with `version` and `since`) and the user's
 * `action`.
 */
function nextStatus(state, seen, config) {
  const { now, action } = seen;
  const next = { ...state, close: false, openApp: false };
  const enter = (phase) => Object.assign(next, { phase, since: now });

  if (action === "close" || now - config.startedAt >= GIVE_UP_MS) {
    next.close = true;
    return next;
  }
  if (next.appGoneAt === null && !seen.appRunning) next.appGoneAt = now;
  if (state.phase === "mismatch") return next;

  const reopened = seen.opened || settledVersion(seen);
  if (reopened) {
    if (reopened === config.version) next.close = true;
    else enter("mismatch");
    return next;
  }
  if (action === "open" && state.phase === "late") {
    next.openApp = true;
    return enter("opening");
  }
  if (next.appGoneAt === null) {
    next.close = now - config.startedAt >= PREPARE_LIMIT_MS;
    return next;
  }
  const waitingSince = { updating: next.appGoneAt, opening: state.since }[state.phase];
  if (waitingSince !== undefined && now - waitingSince >= LATE_MS) enter("late");
  return next;
}

function settledVersion({ running, now }) {
  return running && now - running.since >= RUNNING_GRACE_MS ? running.version : null;
}

/** The record, unless it is damaged or belongs to another update. */
function parseHandover(handoverText, token) {
  try {
    const record = JSON.parse(handoverText);
    return record && record.token === token ? record : null;
  } catch {
    return null;
  }
}

function openedVersion(handoverText, token) {
  const record = parseHandover(handoverText, token);
  return record && typeof record.opened === "string" && record.opened ? record.opened : null;
}

/** Shows the window, and follows the update until the window may go. */
function followUpdate(config, bridge) {
  const show = (phase) => bridge.show(statusLayout(phase, config), statusText(phase, config));
  /** When each copy of the program was first seen, by its process */
  const firstSeen = new Map();
  let state = { phase: "updating", since: bridge.now(), appGoneAt: null };
  let lastLook = Number.NEGATIVE_INFINITY;
  bridge.log(`showing updating for ${config.fromVersion} -> ${config.version}`);
  show("updating");

  for (;;) {
    const action = bridge.pump(TICK_MS / 1000);
    const now = bridge.now();
    if (!action && now - lastLook < TICK_MS) continue;
    lastLook = now;

    const copy = bridge.runningCopy();
    if (copy && !firstSeen.has(copy.pid)) firstSeen.set(copy.pid, now);
    const seen = {
      now,
      action,
      appRunning: bridge.appRunning(),
      opened: openedVersion(bridge.readHandover(), config.token),
      running: copy && { version: copy.version, since: firstSeen.get(copy.pid) },
    };
    const next = nextStatus(state, seen, config);
    if (state.appGoneAt === null && next.appGoneAt !== null) bridge.log("old copy quit");
    if (next.openApp) {
      bridge.log(bridge.openApp() ? "asked macOS to open Lumora" : "could not open Lumora");
    }
    if (next.close) {
      bridge.log(`closing in phase ${next.phase}${action ? ` (${action})` : ""}`);
      break;
    }
    if (next.phase !== state.phase) {
      bridge.log(`phase ${next.phase}`);
      show(next.phase);
    }
    state = { phase: next.phase, since: next.since, appGoneAt: next.appGoneAt };
  }
  bridge.finish();
}

// The bridge to macOS

/** sRGB, the colours of Lumora's own window */
const COLORS = {
  panel: [0x17, 0x1e, 0x2e],
  text: [0xe7, 0xec, 0xf5],
  muted: [0x97, 0xa3, 0xbd],
  accent: [0x2f, 0x7b, 0xff],
};

// The script runner does not know all of the toolkit's constants by name.
const TITLED = 1;
const CLOSABLE = 2;
const FLOATING = 3;
/** The toolkit's own mask has more bits than a number here can hold. */
const ALL_EVENTS = Number.MAX_SAFE_INTEGER;

/** In this language, naming a method of the toolkit that takes no arguments calls it. */
function macBridge(config) {
  ObjC.import("Cocoa");
  const files = $.NSFileManager.defaultManager;
  const app = $.NSApplication.sharedApplication;
  app.setActivationPolicy($.NSApplicationActivationPolicyAccessory);

  let pending = null;
  const lines = [];
  const target = actionTarget((action) => {
    pending = action;
  });
  const parts = buildWindow(config, target);
  const { window } = parts;
  app.finishLaunching;

  return {
    now: () => Date.now(),

    log(text) {
      lines.push(`${new Date().toISOString()} ${text}`);
      $(`${lines.join("\n")}\n`).writeToFileAtomicallyEncodingError(
        config.logPath,
        true,
        $.NSUTF8StringEncoding,
        null,
      );
    },

    show(layout, words) {
      const place = (view, frame) => view.setFrame(fromTopLeft(frame, layout.height));
      place(parts.title, layout.title);
      parts.title.stringValue = words.title;
      place(parts.detail, layout.detail);
      parts.detail.stringValue = words.detail;
      if (layout.bar) {
        place(parts.bar, layout.bar);
        parts.bar.setHidden(false);
        parts.bar.startAnimation(null);
      } else {
        parts.bar.stopAnimation(null);
        parts.bar.setHidden(true);
      }
      for (const id of Object.keys(parts.buttons)) parts.buttons[id].setHidden(true);
      for (const spec of layout.buttons) {
        const button = parts.buttons[spec.id];
        place(button, spec);
        button.keyEquivalent = spec.primary ? "\r" : "";
        if (spec.primary) button.bezelColor = color("accent");
        button.setHidden(false);
      }
      if (!window.isVisible) {
        window.center;
        window.makeKeyAndOrderFront(null);
      }
      app.activateIgnoringOtherApps(true);
    },

    pump(seconds) {
      const event = app.nextEventMatchingMaskUntilDateInModeDequeue(
        ALL_EVENTS,
        $.NSDate.dateWithTimeIntervalSinceNow(seconds),
        $.NSDefaultRunLoopMode,
        true,
      );
      if (!event.isNil()) app.sendEvent(event);
      const action = pending || (window.isVisible ? null : "close");
      pending = null;
      return action;
    },

    appRunning() {
      const copy = $.NSRunningApplication.runningApplicationWithProcessIdentifier(config.appPid);
      return !copy.isNil() && !copy.isTerminated;
    },

    runningCopy() {
      const copies = $.NSRunningApplication.runningApplicationsWithBundleIdentifier(config.bundleId);
      for (let index = 0; index < copies.count; index++) {
        const copy = copies.objectAtIndex(index);
        const pid = copy.processIdentifier;
        if (pid === config.appPid || copy.isTerminated || !copy.isFinishedLaunching) continue;
        return { pid, version: bundleVersion(copy.bundleURL) };
      }
      return null;
    },

    readHandover: () => readText(config.handoverPath),

    openApp() {
      const workspace = $.NSWorkspace.sharedWorkspace;
      if (workspace.openURL($.NSURL.fileURLWithPath(config.appPath))) return true;
      const found = workspace.URLForApplicationWithBundleIdentifier(config.bundleId);
      return !found.isNil() && workspace.openURL(found);
    },

    finish() {
      window.orderOut(null);
      if (parseHandover(readText(config.handoverPath), config.token)) {
        files.removeItemAtPathError(config.handoverPath, null);
      }
      files.removeItemAtPathError(config.tempDir, null);
    },
  };
}

/** The object that the buttons tell. */
function actionTarget(act) {
  const method = (action) => ({
    types: ["void", ["id"]],
    implementation: () => act(action),
  });
  ObjC.registerSubclass({
    name: "LumoraRelaunchActions",
    superclass: "NSObject",
    methods: { "openApp:": method("open"), "closeWindow:": method("close") },
  });
  return $.LumoraRelaunchActions.alloc.init;
}

function buildWindow(config, target) {
  const layout = statusLayout("updating", config);
  const window = $.NSWindow.alloc.initWithContentRectStyleMaskBackingDefer(
    $.NSMakeRect(0, 0, layout.width, layout.height),
    TITLED | CLOSABLE,
    $.NSBackingStoreBuffered,
    false,
  );
  window.setReleasedWhenClosed(false);
  window.title = "Lumora";
  window.setTitlebarAppearsTransparent(true);
  window.appearance = $.NSAppearance.appearanceNamed("NSAppearanceNameDarkAqua");
  window.backgroundColor = color("panel");
  // Above the windows of the copy that is being replaced
  window.level = FLOATING;

  const icon = $.NSImageView.alloc.initWithFrame(fromTopLeft(layout.icon, layout.height));
  icon.imageScaling = $.NSImageScaleProportionallyUpOrDown;
  if (config.iconPath) {
    const image = $.NSImage.alloc.initWithContentsOfFile(config.iconPath);
    if (!image.isNil()) icon.image = image;
  }

  const title = $.NSTextField.labelWithString("");
  title.font = $.NSFont.boldSystemFontOfSize(14);
  title.textColor = color("text");
  const detail = $.NSTextField.wrappingLabelWithString("");
  detail.font = $.NSFont.systemFontOfSize(12);
  detail.textColor = color("muted");

  const bar = $.NSProgressIndicator.alloc.initWithFrame(fromTopLeft(layout.bar, layout.height));
  bar.style = $.NSProgressIndicatorStyleBar;
  bar.setIndeterminate(true);

  const button = (id, action) => {
    const made = $.NSButton.buttonWithTitleTargetAction(BUTTON_LABELS[id], target, action);
    made.setHidden(true);
    return made;
  };
  const buttons = {
    open: button("open", "openApp:"),
    close: button("close", "closeWindow:"),
    ok: button("ok", "closeWindow:"),
  };

  for (const view of [icon, title, detail, bar, buttons.open, buttons.close, buttons.ok]) {
    window.contentView.addSubview(view);
  }
  return { window, title, detail, bar, buttons };
}

/** The toolkit measures from the bottom left. */
function fromTopLeft({ x, y, w, h }, height) {
  return $.NSMakeRect(x, height - y - h, w, h);
}

function color(name) {
  const [red, green, blue] = COLORS[name].map((part) => part / 255);
  return $.NSColor.colorWithSRGBRedGreenBlueAlpha(red, green, blue, 1);
}

/**
 * Reads the bundle's own file: what the system remembers of the bundle at this place may date from
 * before the update.
 */
function bundleVersion(bundleUrl) {
  if (bundleUrl.isNil()) return null;
  const file = `${ObjC.unwrap(bundleUrl.path)}/Contents/Info.plist`;
  const info = $.NSDictionary.dictionaryWithContentsOfFile(file);
  if (info.isNil()) return null;
  const version = ObjC.unwrap(info.objectForKey("CFBundleShortVersionString"));
  return typeof version === "string" ? version : null;
}

function readText(path) {
  const text = $.NSString.stringWithContentsOfFileEncodingError(path, $.NSUTF8StringEncoding, null);
  return text.isNil() ? null : ObjC.unwrap(text);
}

/** The script runner calls this with what follows the script's path. */
function run(argv) {
  const config = JSON.parse(readText(argv[0]));
  followUpdate(config, macBridge(config));
}
