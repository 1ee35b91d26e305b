/*
 * Puts a text field over the drawing at the place of the text being edited. The id decides which
 * editor opens: an insert gets a single-line name field, a markup item gets the shared annotation
 * editor, and an unknown or null id renders nothing. Places and sizes are worked out in plate
 * pixels and converted with the view transform, so the field follows pan and zoom. Commits go to
 * the store by plate id and item id.
 */
import type { ViewTransform } from "../../foundations/model/canvas/camera";
import { plateMarkup } from "../../foundations/model/markup/markupSurfaces";
import type { Id, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { drawingFontStack } from "../../foundations/model/text/drawingFont";
import {
  AnnotationTextEditor,
  InlineTextEditor,
} from "../../foundations/views/markup/InlineTextEditor";
import { lineColor, nameColor } from "../../signals/model/standards/signalLookups";
import { editorStore, useEditor } from "../../store/editorStore";
import { defaultNameSize, plateConnectionBox } from "../model/connectionPlacement";
import { plateNameEditorBox, plateNamePadding } from "../model/plateCanvas";

interface PlateTextEditorProps {
  plate: Wallplate;
  transform: ViewTransform;
  onEnd: () => void;
}

/** The text of a note or the name of an insert, edited where it stands. */
export function PlateTextEditor({ id, ...props }: PlateTextEditorProps & { id: Id | null }) {
  const { plate, transform, onEnd } = props;
  const connection = plate.connections.find((item) => item.id === id);
  // The key remounts the editor when another item is edited, so no typed text or focus state
  // carries over from the one before.
  if (connection) return <ConnectionNameEditor key={id} connection={connection} {...props} />;
  const mark = plate.annotations.find((item) => item.id === id);
  if (!mark) return null;
  return (
    <AnnotationTextEditor
      key={id}
      item={mark}
      surface={plateMarkup}
      transform={transform}
      onCommit={(text) =>
        editorStore.getState().updateWallplateAnnotation(plate.id, mark.id, { text })
      }
      onClose={onEnd}
    />
  );
}

function ConnectionNameEditor({
  plate,
  connection,
  transform: { toScreen, scale },
  onEnd,
}: PlateTextEditorProps & { connection: WallplateConnection }) {
  // The field's offset is relative to the insert's box, so both are added before toScreen: a box
  // at x 100 with a field at x 10 starts at plate pixel 110. Width, height, font size and padding
  // are lengths, not places, and are only multiplied by scale. A name size of 12 at scale 2 is
  // typed at 24 pixels.
  const box = plateConnectionBox(plate, connection);
  const field = plateNameEditorBox(connection, box);
  const standards = useEditor((state) => state.scene.schematicStandards);
  return (
    <InlineTextEditor
      singleLine
      growRight
      typography={{
        fontFamily: drawingFontStack,
        fontPx: (connection.nameSize ?? defaultNameSize) * scale,
        fontWeight: 600,
        color: nameColor(lineColor(connection, standards)),
        align: "left",
        vAlign: "center",
        padX: plateNamePadding * scale,
        padY: 0,
      }}
      text={connection.name}
      {...toScreen({ u: box.x + field.x, v: box.y + field.y })}
      width={field.width * scale}
      height={field.height * scale}
      onCommit={(name) =>
        editorStore.getState().renameWallplateConnection(plate.id, connection.id, name)
      }
      onClose={onEnd}
    />
  );
}
