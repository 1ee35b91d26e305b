import type { CameraKey } from "../../foundations/model/canvas/camera";
import type { Id, ViewKind } from "../../foundations/model/scene";

/** What the workspace tells the editor in one of its panes. The tool in hand is in `shellState`. */
export interface PaneEditorProps {
  /** The guide points at the controls of pane 0 alone, so only its editor gives them ids. */
  paneIndex: number;
  view: ViewKind;
  /** Null when there is no page of this kind. */
  pageId: Id | null;
  /** Where the store keeps how this pane looks at this page. */
  cameraKey: CameraKey | null;
}
