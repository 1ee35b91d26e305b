/*
 * Lets the user choose the drawing behind a viewport and tells when its pinned version is out of
 * date. The viewport is resolved to a drawing once, and the result decides the rest: the id
 * preselected in the list, the form of the version note, and whether the wire fields appear.
 * Elevations and sections choose among walls and callouts, the other views among drawings of their
 * own kind. Edits go to the store, and the changed scene then runs through the same path again.
 */
import type { ReactNode } from "react";
import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import {
  isOlderVersion,
  shortVersionLabel,
  versionLabel,
} from "../../../foundations/model/editing/versions";
import { drawingIdFields } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  Scene,
  SchematicDocument,
  SheetViewport,
  Wallplate,
  WallTag,
} from "../../../foundations/model/scene";
import {
  PinnedVersionNote,
  StalePinNote,
} from "../../../foundations/views/fields/PinnedVersionNote";
import {
  CheckboxRow,
  PropertyRow,
  PropertySection,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { wallTagEntries } from "../../../physical/model/wallTags/wallTagNames";
import { viewportDeviceFlags } from "../../../schematic/model/drawing/viewportSchematic";
import { WireTypePicker } from "../../../schematic/views/signals/WireTypePicker";
import { useEditor } from "../../../store/editorStore";
import { drawingOfViewport } from "../../model/viewports/versionPins";
import styles from "./SheetInspector.module.css";

/** Which drawing a viewport shows, and whether it is the newest version of it. */
export function ShownDrawingFields({ viewport }: { viewport: SheetViewport }) {
  const scene = useEditor((state) => state.scene);
  // Undefined when the viewport's drawing can't be found. The list is still offered so that
  // another can be chosen, while the version note and the wire fields are left out.
  const shown = drawingOfViewport(scene, viewport);
  // Taken out as a constant so that isWallView narrows its type, and each branch passes on just
  // the views that its list accepts.
  const { view } = viewport;
  return (
    <>
      {isWallView(view) ? (
        <WallSelect {...{ scene, viewport, view }} shownId={shown?.drawing.id} />
      ) : (
        <DrawingSelect {...{ scene, viewport, view }} shownId={shown?.drawing.id} />
      )}
      {shown && <PinNote {...{ viewport, shown }} />}
      {shown?.kind === "schematic" && <WireFields viewport={viewport} page={shown.drawing} />}
    </>
  );
}

/**
 * The row that both lists share. Plain lists come in as options, while the wall list passes its
 * grouped choices as children and leaves options undefined.
 */
function ShowsRow({
  value,
  options,
  onChange,
  children,
}: {
  value: Id | undefined;
  options?: readonly { id: Id; name: string }[];
  onChange: (value: string) => void;
  children?: ReactNode;
}) {
  return (
    <PropertyRow label="Shows">
      <Select
        label="Shows"
        value={value ?? ""}
        options={options?.map(({ id, name }) => ({ value: id, label: name }))}
        onChange={onChange}
      >
        {children}
      </Select>
    </PropertyRow>
  );
}

// ── Plans, schematics and plates ─────────────────────────────────────────────

type SingleDrawingView = Exclude<SheetViewport["view"], "elevation" | "section">;

/**
 * Gives the list that belongs to the view, with an empty one when the scene has none. For
 * schematics just the current pages are offered; whatever is neither plan nor schematic falls
 * through to the wallplates.
 */
function drawingsOf(scene: Scene, view: SingleDrawingView) {
  if (view === "plan") return scene.planDocuments ?? [];
  return view === "schematic" ? currentSchematicPages(scene) : (scene.wallplates ?? []);
}

function DrawingSelect({
  scene,
  viewport,
  view,
  shownId,
}: {
  scene: Scene;
  viewport: SheetViewport;
  view: SingleDrawingView;
  shownId: Id | undefined;
}) {
  const update = useEditor((state) => state.updateSheetViewport);
  const drawings = drawingsOf(scene, view);
  // With nothing to choose from, the row is left out. This has to come after the hook above, since
  // hooks must run in the same order on each render.
  if (drawings.length === 0) return null;

  /** The new drawing is shown as it is now. */
  function show(id: Id): void {
    // The id comes back from the select as a string, so it is looked up again to get at the
    // current version. An id that is no longer in the list changes nothing.
    const drawing = drawings.find((entry) => entry.id === id);
    if (!drawing) return;
    // Drawing and pin go in one update. If just the drawing changed, the pin would still name a
    // version of the former one. For a plate whose current version is "v2", the patch holds its id
    // and a pin of "v2", so no stale note follows.
    update(viewport.id, { [drawingIdFields[view]]: id, pinnedVersionId: drawing.currentVersionId });
  }
  return <ShowsRow value={shownId} options={drawings} onChange={show} />;
}

// ── Elevations and sections ──────────────────────────────────────────────────

/** A whole wall, or the stretch of it that a tag on a plan marks. */
function WallSelect({
  scene,
  viewport: { id, planWallTagId },
  view,
  shownId,
}: {
  scene: Scene;
  viewport: SheetViewport;
  view: WallTag["viewKind"];
  shownId: Id | undefined;
}) {
  const setSource = useEditor((state) => state.setSheetViewportSource);
  const elevations = scene.wallElevations ?? [];
  // Just callouts of the viewport's own kind are offered, so a section viewport doesn't list those
  // that mark an elevation.
  const wallTags = wallTagEntries(scene).filter(({ tag }) => tag.viewKind === view);
  if (elevations.length === 0) return null;
  // Undefined when the viewport has no callout, or when its callout is gone or of the other kind.
  // The row then selects the whole wall.
  const shownTag = wallTags.find(({ tag }) => tag.id === planWallTagId)?.tag;

  // Walls and callouts share one select, so each value carries its kind before a colon. Just the
  // first colon divides: "tag:a:b" gives the kind "tag" and, joined again, the id "a:b". Whatever
  // isn't "tag" is taken as a wall, and the source passed on names one of the two, not both.
  function show(value: string): void {
    const [kind, ...rest] = value.split(":");
    const sourceId = rest.join(":");
    setSource(id, kind === "tag" ? { planWallTagId: sourceId } : { wallElevationId: sourceId });
  }
  return (
    <>
      <ShowsRow value={shownTag ? `tag:${shownTag.id}` : `elev:${shownId}`} onChange={show}>
        <optgroup label={view === "section" ? "Section" : "Elevation"}>
          {elevations.map((elevation) => (
            <option key={elevation.id} value={`elev:${elevation.id}`}>
              {elevation.tag ? `${elevation.tag} — ${elevation.name}` : elevation.name}
            </option>
          ))}
        </optgroup>
        {wallTags.length > 0 && (
          <optgroup label="Callout">
            {wallTags.map(({ tag, label }) => (
              <option key={tag.id} value={`tag:${tag.id}`}>
                {label}
              </option>
            ))}
          </optgroup>
        )}
      </ShowsRow>
      {shownTag && <p className={styles.note}>The width follows this callout on the plan.</p>}
    </>
  );
}

// ── Versions ─────────────────────────────────────────────────────────────────

function PinNote({
  viewport: { id, pinnedVersionId },
  shown,
}: {
  viewport: SheetViewport;
  shown: NonNullable<ReturnType<typeof drawingOfViewport>>;
}) {
  // The four actions are read before the switch, although one note uses just one of them: hooks
  // may not depend on the kind of drawing, which can change between renders.
  const updatePlan = useEditor((state) => state.acceptPlanVersionUpdate);
  const updateElevation = useEditor((state) => state.acceptElevationVersionUpdate);
  const updateSchematic = useEditor((state) => state.acceptSchematicVersionUpdate);
  const updatePlate = useEditor((state) => state.acceptPlateVersionUpdate);
  // The drawing stays typed as any of the kinds here, which is enough for the general note. The
  // plate case below takes shown.drawing instead, because there the switch has narrowed it to a
  // wallplate.
  const pin = { pinnedVersionId, drawing: shown.drawing };
  switch (shown.kind) {
    case "plan":
      return <StalePinNote {...pin} pinned="viewport" onUpdate={() => updatePlan(id)} />;
    case "schematic":
      return (
        <StalePinNote
          {...pin}
          pinned="viewport"
          labelOf={shortVersionLabel}
          onUpdate={() => updateSchematic(id)}
        />
      );
    case "plate":
      return (
        <PlatePinNote
          plate={shown.drawing}
          pinnedVersionId={pinnedVersionId}
          onUpdate={() => updatePlate(id)}
        />
      );
    // This action takes an object that names the kind of holder, where the others take the
    // viewport's id alone. The note accordingly speaks of a link instead of a viewport.
    case "elevation":
      return (
        <StalePinNote
          {...pin}
          pinned="link"
          onUpdate={() => updateElevation({ kind: "sheetViewport", id })}
        />
      );
  }
}

/**
 * Shows a note just when the pin is on an older version of the plate. With two versions and the
 * pin on the first, the title names the second as available and the message names the first as the
 * one still shown.
 */
function PlatePinNote({
  plate,
  pinnedVersionId,
  onUpdate,
}: {
  plate: Wallplate;
  pinnedVersionId: Id | undefined;
  onUpdate: () => void;
}) {
  if (!isOlderVersion(plate, pinnedVersionId)) return null;
  // The label needs the version's place in the list as well as the version. An unknown id gives
  // the index -1, at which an array holds nothing, so the result is undefined and the message says
  // "an older version" instead.
  const labelOf = (id: Id | undefined) => {
    const index = plate.versions.findIndex((version) => version.id === id);
    const version = plate.versions[index];
    return version && versionLabel(version, index);
  };
  return (
    <PinnedVersionNote
      title={`${labelOf(plate.versions.at(-1)?.id)} available`}
      message={`This viewport is still on ${labelOf(pinnedVersionId) ?? "an older version"}.`}
      buttonLabel="Update plate"
      onUpdate={onUpdate}
    />
  );
}

// ── Wires of a schematic ─────────────────────────────────────────────────────

function WireFields({ viewport, page }: { viewport: SheetViewport; page: SchematicDocument }) {
  // Both settings are stored on the viewport, not on the schematic, so another viewport of the
  // same page keeps its own.
  const update = useEditor((state) => state.updateSheetViewport);
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  const { id, formats, hideUnusedDeviceIds } = viewport;
  // The devices of the page, flagged by the viewport's own list of ids. The box is ticked just
  // when each of them hides its unused ports; the length check is needed because every() is true
  // for an empty list. Ticking stores the ids of the devices present at that moment, which is why
  // a later device isn't covered: with ids a and b stored, a new c leaves the box unticked.
  // Unticking stores an empty list.
  const devices = viewportDeviceFlags(page.devices, hideUnusedDeviceIds);
  return (
    <>
      <CheckboxRow
        label="Hide unused"
        checked={devices.length > 0 && devices.every((device) => device.hideUnusedPorts)}
        onChange={(hides) =>
          update(id, { hideUnusedDeviceIds: hides ? devices.map((device) => device.id) : [] })
        }
      />
      <p className={styles.note}>
        Hides unused connections on the devices already on this schematic. A device added afterward
        still shows every port.
      </p>
      <PropertySection>Wire types</PropertySection>
      <WireTypePicker
        standards={standards}
        links={page.links}
        value={formats ?? null}
        onChange={(picked) => update(id, { formats: picked ?? undefined })}
      />
      <p className={styles.note}>
        Devices with no shown wire drop out, so a speaker riser carries only its own gear.
      </p>
    </>
  );
}
