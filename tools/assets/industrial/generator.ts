/*
 * Exports the industrial kit by handing modelKit a table from model names to drawing functions; it
 * draws nothing itself. CONTAINERS and YARD are spread in last, so a name they share with an entry
 * above would replace that entry, and YARD would win over CONTAINERS.
 */
import { modelKit } from '../modelKit.ts';
import { CONTAINERS } from './containers.ts';
import { busDepot, foundry, parcelHall, sawmill } from './halls.ts';
import { cannery, toolWorks, weavingMill } from './mills.ts';
import { boilerHouse, brewery, grainSilos, refinery } from './plants.ts';
import { boathouse, fishHall, harbourOffice, ropeStore } from './quayside.ts';
import { archHut, coldStore, siteOffice, timberStore, warehouse } from './sheds.ts';
import { YARD } from './yard.ts';

export default modelKit('industrial', {
  'building-a': weavingMill,
  'building-b': brewery,
  'building-c': boilerHouse,
  'building-d': siteOffice,
  'building-e': parcelHall,
  'building-f': foundry,
  'building-g': cannery,
  'building-h': ropeStore,
  'building-i': warehouse,
  'building-j': boathouse,
  'building-k': harbourOffice,
  'building-l': refinery,
  'building-m': sawmill,
  'building-n': timberStore,
  'building-o': archHut,
  'building-p': fishHall,
  'building-q': toolWorks,
  'building-r': grainSilos,
  'building-s': coldStore,
  'building-t': busDepot,
  ...CONTAINERS,
  ...YARD,
});
