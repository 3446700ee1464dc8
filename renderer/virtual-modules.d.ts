/** One language's texts by message key, made from `shared/catalogs` when the page is built. */
declare module 'virtual:dictionary/*' {
  const dictionary: Readonly<Record<import('../shared/catalogs/catalogs.ts').MessageKey, string>>;
  export default dictionary;
}
