/**
 * Stands for a service that is loaded at its first call, so all its methods have to answer with promises. A failed load
 * is tried again at the next call.
 */
export function createLazyService<Service extends object>(load: () => Promise<Service>): Service {
  type Method = (...args: unknown[]) => unknown;
  let loading: Promise<Service> | undefined;
  const call = async (name: string, args: unknown[]): Promise<unknown> => {
    loading ??= load();
    loading.catch(() => (loading = undefined));
    const service = (await loading) as Record<string, Method>;
    return service[name](...args);
  };
  return new Proxy({} as Service, {
    get: (_, name) =>
      // The injector and promises ask every object for these.
      typeof name === 'symbol' || name === 'ngOnDestroy' || name === 'then'
        ? undefined
        : (...args: unknown[]) => call(name, args),
  });
}
