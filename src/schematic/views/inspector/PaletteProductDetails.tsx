/*
 * Shows the facts and the ports of one product, without any way to edit them. The product id is
 * resolved against the scene and the library together, which yields the product and the standards
 * to read it with. Both are then handed to the port list, which turns each port into a labelled
 * row in the colour of its signal.
 */
import type { CSSProperties } from "react";
import type { Id, Product, SchematicStandards } from "../../../foundations/model/scene";
import {
  PropertyHeading,
  PropertyRow,
  PropertySection,
} from "../../../foundations/views/fields/propertyRows";
import {
  categoryPathText,
  productManufacturer,
  productModel,
} from "../../../library/model/productNames";
import { rackSummaryText } from "../../../library/model/products";
import { productIfTaken } from "../../../library/model/projectProducts";
import { libraryState } from "../../../library/services/libraryState";
import { connectorLabelOf } from "../../../signals/model/standards/connectorLookups";
import { lineColor, signalFormatLabel } from "../../../signals/model/standards/signalLookups";
import { useEditor } from "../../../store/editorStore";
import { directionShortLabel } from "../../model/devices/portGroupCards";
import styles from "./inspector.module.css";

/** What the library says of the product that is selected in the palette. */
export function PaletteProductDetails({ productId }: { productId: Id }) {
  const scene = useEditor((state) => state.scene);
  // Product and standards are taken from one result, so the formats, connectors and colours below
  // are looked up in the standards that came with this product rather than directly in those of
  // the scene.
  const { product, standards } = productIfTaken(scene, productId, libraryState());
  if (!product) return <p className={`${styles.item} ${styles.note}`}>Unknown product.</p>;
  // Each label is also the React key of its row, so labels have to stay distinct. An empty maker
  // or model becomes a dash instead of a blank row. The const assertion keeps the entries as
  // pairs, which lets the map below destructure them as two strings.
  const facts = [
    ["Maker", productManufacturer(product) || "—"],
    ["Model", productModel(product) || "—"],
    ["Category", categoryPathText(product.category)],
    ["Rack", rackSummaryText(product)],
  ] as const;
  return (
    <div className={styles.item}>
      <PropertyHeading>{product.displayName}</PropertyHeading>
      {facts.map(([label, value]) => (
        <PropertyRow key={label} label={label}>
          <span className={styles.fact}>{value}</span>
        </PropertyRow>
      ))}
      {product.description && <p className={styles.note}>{product.description}</p>}
      <PropertySection>Connections</PropertySection>
      <ProductPorts ports={product.ports} standards={standards} />
      <p className={styles.note}>
        Drag this product onto the schematic to place. After placing, ports can be edited on the
        instance.
      </p>
    </div>
  );
}

/**
 * Gives one row per port, in the order of the product and without grouping equal ports. The line
 * colour travels as a CSS custom property; the cast is needed because the React style type does
 * not know such names.
 */
function ProductPorts({
  ports,
  standards,
}: Pick<Product, "ports"> & { standards: SchematicStandards }) {
  if (ports.length === 0) return <p className={styles.note}>No ports.</p>;
  return ports.map((port) => {
    // An empty label counts as not set too, which a nullish check would let through as a blank
    // last part.
    const connector = connectorLabelOf(port, standards) || "Connector not set";
    return (
      <PropertyRow key={port.id} label={signalFormatLabel(port, standards)}>
        <span
          className={styles.signal}
          style={{ "--signal": lineColor(port, standards) } as CSSProperties}
        >
          {[port.name, directionShortLabel(port.direction), connector].join(" · ")}
        </span>
      </PropertyRow>
    );
  });
}
