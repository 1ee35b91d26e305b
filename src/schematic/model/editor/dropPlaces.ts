import type { Point, Product, Wallplate } from "../../../foundations/model/scene";
import { deviceRoles } from "../../../library/model/deviceRoles";
import { plateBlockHeight, plateBlockWidth } from "../geometry/plateBlock";

/** Where the top left corner of a dropped block comes to stand: its middle is at the pointer. */

export function productDropOrigin(product: Product | undefined, point: Point): Point {
  const role = deviceRoles.get(product?.role ?? "source");
  return { x: point.x - (role?.width ?? 0) / 2, y: point.y - (role?.height ?? 0) / 2 };
}

export function plateDropOrigin(plate: Pick<Wallplate, "connections">, point: Point): Point {
  const names = plate.connections.map(({ name }) => name);
  return {
    x: point.x - plateBlockWidth(names) / 2,
    y: point.y - plateBlockHeight(names.length) / 2,
  };
}
