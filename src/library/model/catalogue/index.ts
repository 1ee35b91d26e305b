import type { LibraryProductItem } from "../libraryFile";
import { amplifiers } from "./amplifiers";
import { audioInterfaces } from "./audioInterfaces";
import { audioProcessors } from "./audioProcessors";
import { cameras } from "./cameras";
import { controlDevices } from "./controlDevices";
import { displays } from "./displays";
import { loudspeakers } from "./loudspeakers";
import { mixers } from "./mixers";
import { networkDevices } from "./networkDevices";
import { networkVideo } from "./networkVideo";
import { sources } from "./sources";
import { videoSwitching } from "./videoSwitching";

/** The built-in products, in the order of the catalogue. */
export const catalogueItems: readonly LibraryProductItem[] = [
  ...audioProcessors,
  ...audioInterfaces,
  ...mixers,
  ...amplifiers,
  ...loudspeakers,
  ...videoSwitching,
  ...networkVideo,
  ...networkDevices,
  ...cameras,
  ...displays,
  ...controlDevices,
  ...sources,
];
