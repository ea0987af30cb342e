// Calls a function with arguments from a JSON list. With this, a test can run a function in the process of an
// app. The function can't have captures, because only the arguments are sent to that process.
#pragma once

#include "engine/data/json.h"

template <class F>
struct Signature : Signature<decltype(&F::operator())> {};
template <class F, class R, class... P>
struct Signature<R (F::*)(P...) const> {
  static_assert(std::is_empty_v<F>, "The function runs in another process, so it can't capture anything");
  using Result = R;
  static constexpr std::size_t arity = sizeof...(P);
  static engine::Json call(const engine::Json& in) {
    return [&]<std::size_t... i>(std::index_sequence<i...>)->engine::Json {
      if constexpr (std::is_void_v<R>)
        return F()(in[i].template get<std::decay_t<P>>()...), nullptr;
      else
        return F()(in[i].template get<std::decay_t<P>>()...);
    }
    (std::index_sequence_for<P...>());
  }
};
