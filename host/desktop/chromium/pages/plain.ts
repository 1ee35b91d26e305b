import { preparePage } from "../inPage/pageSetup";

/** Runs in pages that know nothing of the host. */
preparePage(() => {});
