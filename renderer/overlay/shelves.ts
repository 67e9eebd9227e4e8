import type { Box } from '../../shared/general/box.ts';

interface Size {
  width: number;
  height: number;
}

/** Places for boxes side by side on shelves, for as many of them as fit into a height, and at least for the first. */
export function onShelves(sizes: readonly Size[], width: number, mostHeight: number): Box[] {
  const shelves: Box[] = [];
  const places: Box[] = [];
  let bottom = 0;
  for (const size of sizes) {
    let shelf = shelves.find((one) => one.height >= size.height && one.width >= size.width);
    if (!shelf) {
      if (places.length > 0 && bottom + size.height > mostHeight) break;
      shelf = { x: 0, y: bottom, width, height: size.height };
      shelves.push(shelf);
      bottom += size.height;
    }
    places.push({ ...size, x: shelf.x, y: shelf.y });
    shelf.x += size.width;
    shelf.width -= size.width;
  }
  return places;
}
