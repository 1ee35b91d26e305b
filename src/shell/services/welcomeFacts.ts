import { desktopBridge } from "../../foundations/services/desktopBridge";
import { setShellState } from "./shellState";

/** What the welcome screen tells of the program and of the projects opened last. */
export async function loadWelcomeFacts(): Promise<void> {
  const appInfo = desktopBridge()
    ?.appInfo()
    .catch(() => null);
  await refreshRecentProjects();
  const info = await appInfo;
  if (info?.version) setShellState({ appInfo: info });
}

export async function refreshRecentProjects(): Promise<void> {
  const recentProjects = await readRecentProjects();
  setShellState({ recentProjects });
}

async function readRecentProjects() {
  try {
    return (await desktopBridge()?.recentProjects()) ?? [];
  } catch {
    return [];
  }
}
