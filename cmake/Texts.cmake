# The texts that the game reads are made from those in assets/texts. What runs needs `texts`.
add_executable(make_texts tools/make-texts.cpp)
target_link_libraries(make_texts PRIVATE base)
set(assets ${PROJECT_SOURCE_DIR}/assets)
file(GLOB written_texts CONFIGURE_DEPENDS ${assets}/texts/*.json)
set(stored_texts ${assets}/builtin/preloadLang.json~ ${assets}/bundles/staticdata/lang.json~)
# Several builds of one tree share the files, so that each has to notice when they are missing.
add_custom_command(OUTPUT ${stored_texts}
    COMMAND make_texts ${assets}/texts ${stored_texts}
    DEPENDS make_texts ${written_texts} VERBATIM)
add_custom_target(texts ALL DEPENDS ${stored_texts})
